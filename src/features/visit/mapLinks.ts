import { platform } from '@/kit/device/platform'

/** A place for navigation apps, with GCJ-02 coordinates. */
export interface Destination {
  address: string
  latitude: number
  longitude: number
}

type Pairs = [key: string, value: string | number][]

const link = (action: string, pairs: Pairs) => `${action}?${pairs.map(([key, value]) => `${key}=${value}`).join('&')}`

/** Links that open a place: `app` in the installed app, `web` on its website if the app isn't installed. */
export const mapApps = {
  高德地图(place: Destination, system = platform) {
    const { latitude, longitude, address } = encoded(place)
    const own: Pairs =
      system === 'android'
        ? [
            ['sourceApplication', 'appname'],
            ['poiname', address],
            ['lat', latitude],
            ['lon', longitude],
            ['dev', 0],
          ]
        : [
            ['sourceApplication', encodeURIComponent('Varnelo订货')],
            ['did', ''],
            ['dlat', latitude],
            ['dlon', longitude],
            ['dname', address],
            ['dev', 0],
            ['t', 0],
          ]
    return {
      app: link(system === 'android' ? 'androidamap://viewMap' : 'iosamap://path', own),
      web: link('https://uri.amap.com/marker', [
        ['position', `${longitude},${latitude}`],
        ['name', address],
        ['coordinate', 'gaode'],
      ]),
    }
  },
  百度地图(place: Destination, system = platform) {
    const { latitude, longitude, address } = encoded(place)
    const spot: Pairs = [
      ['location', `${latitude},${longitude}`],
      ['title', address],
    ]
    const own: Pairs =
      system === 'android'
        ? [...spot, ['coord_type', 'gcj02'], ['src', 'andr.baidu.openAPIdemo']]
        : [...spot, ['content', address], ['src', 'ios.baidu.openAPIdemo'], ['coord_type', 'gcj02']]
    return {
      app: link('baidumap://map/marker', own),
      web: link('https://api.map.baidu.com/marker', [...spot, ['content', address], ['coord_type', 'gcj02'], ['output', 'html']]),
    }
  },
}

export type MapApp = keyof typeof mapApps

const encoded = ({ address, ...point }: Destination) => ({ ...point, address: encodeURIComponent(address ?? '') })
