/** Settings of the app. The build takes them from its environment; see the README. */
const env = import.meta.env ?? {}
const server: string = env.VITE_SERVER ?? ''

export const config = {
  /** The supplier's server. By default, the server that the app was loaded from. */
  baseUrl: `${server}/v3/manageApp`,
  imageUrl: `${server}/v3`,
  /** Finds places and addresses: a service that answers like the demo's `/places`. */
  places: (env.VITE_PLACES as string) ?? `${server}/places`,
  /** URL of map tiles in GCJ-02, with {x}, {y} and {z}. */
  mapTiles: (env.VITE_MAP_TILES as string) ?? `${server}/tiles/{z}/{x}/{y}`,
  /** Default centre of maps, in GCJ-02. */
  location: pointOf((env.VITE_LOCATION as string) ?? '28.1943,112.9823'),
  /** The public key (VAPID) with which the server sends push messages to browsers. */
  pushKey: (env.VITE_PUSH_KEY as string) ?? '',
  versionName: '3.12.0',
  versionCode: 448,
  userAgreement: (env.VITE_USER_AGREEMENT as string) ?? '/agreement/user.html',
  privacyPolicy: (env.VITE_PRIVACY_POLICY as string) ?? '/agreement/privacy.html',
}

function pointOf(text: string): { lat: number; lng: number } {
  const [lat, lng] = text.split(',').map(Number)
  return { lat, lng }
}
