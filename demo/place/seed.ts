import type { Carry } from '@/features/place/place'
import { nextId, type World } from '../world'
import { regionOf } from './regions'

/** district, name, contact, address, position */
const POINTS: [number, string, string, string, number, number][] = [
  [430111, '高桥大市场自提点', '罗建平', '高桥大市场酒水食品城3栋108号', 113.0262, 28.1803],
  [430104, '麓谷自提点', '彭丽', '麓谷街道尖山路39号', 112.8897, 28.2291],
  [430105, '四方坪自提点', '邓国庆', '四方坪街道双拥路18号', 113.0035, 28.2322],
  [
    430121,
    '星沙中南汽车世界旁冷链仓自提点（24小时营业，请走北门）',
    '欧阳志远',
    '星沙街道漓湘中路中南汽车世界K12栋1楼冷链仓',
    113.0912,
    28.2347,
  ],
  [430102, '马王堆自提点', '谭勇', '马王堆中路108号海鲜市场东门', 113.0351, 28.2057],
  [430211, '天元自提点', '肖芳', '泰山路街道黄河北路27号', 113.0826, 27.8341],
  [430202, '荷塘自提点', '曹斌', '桂花街道新塘路6号', 113.1693, 27.8597],
  [430304, '岳塘自提点', '贺晓玲', '建设路街道芙蓉大道216号', 112.9643, 27.8701],
  [420106, '中南路自提点', '夏俊', '中南路街道丁字桥路11号', 114.3301, 30.5379],
  [420103, '汉口北自提点', '熊莉', '北湖街道新华路245号', 114.2718, 30.5961],
  [420111, '光谷自提点', '程浩', '关东街道珞喻路726号', 114.4007, 30.5062],
  [430103, '南门口自提点', '唐建军', '坡子街街道黄兴南路321号', 112.9713, 28.1867],
  [430102, '火车站自提点', '龙海燕', '五里牌街道车站中路288号', 113.0121, 28.1942],
]

export function seedCarries(world: World): void {
  world.shops.forEach((shop, index) => {
    const points = index ? POINTS.slice(0, 2) : POINTS
    shop.carries = points.map(([district_id, carry_name, carry_contact, address, longitude, latitude], number): Carry => {
      const { province, city, district, ...codes } = regionOf(district_id)
      return {
        carry_id: nextId(world),
        carry_name,
        carry_contact,
        carry_mobile: `1397310${String(1200 + number * 37)}`,
        ...codes,
        province_name: province,
        city_name: city,
        district_name: district,
        address,
        latitude,
        longitude,
        // The last pick-up point is closed.
        status: number === POINTS.length - 1 ? -1 : 1,
      }
    })
  })
}
