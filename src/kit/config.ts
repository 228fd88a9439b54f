/** Settings of the app. The build takes them from its environment; see the README. */
const env = import.meta.env ?? {}
const server: string = env.VITE_SERVER ?? ''

export const config = {
  /** The supplier's server. Without an address of its own the app asks the one that it came from. */
  baseUrl: `${server}/v3/manageApp`,
  imageUrl: `${server}/v3`,
  versionName: '3.12.0',
  versionCode: 448,
  userAgreement: (env.VITE_USER_AGREEMENT as string) ?? '/agreement/user.html',
  privacyPolicy: (env.VITE_PRIVACY_POLICY as string) ?? '/agreement/privacy.html',
}
