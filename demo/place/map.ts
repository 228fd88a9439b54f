import type { Context } from 'hono'
import { metresBetween } from '@/common/distance'
import type { Place } from '@/kit/device/place'
import { regionOf } from './regions'

/** district, name, street and number, position in GCJ-02 */
const PLACES: [number, string, string, number, number][] = [
  [430102, '五一广场', '五一大道789号', 28.1953, 112.9764],
  [430102, '长沙火车站', '车站中路406号', 28.1943, 113.0132],
  [430102, '马王堆海鲜水产批发市场', '马王堆中路108号', 28.2057, 113.0351],
  [430102, '定王台书市', '人民西路48号', 28.1931, 112.9847],
  [430102, '湖南省人民医院', '解放西路61号', 28.1897, 112.9806],
  [430102, '晚报大道小学', '晚报大道168号', 28.2028, 113.0169],
  [430102, '隆平水稻博物馆', '人民东路1089号', 28.1888, 113.0859],
  [430102, '浏阳河婚庆公园', '远大一路1228号', 28.2032, 113.0612],
  [430103, '天心阁', '天心路17号', 28.1871, 112.9827],
  [430103, '坡子街小吃街', '坡子街216号', 28.1913, 112.9727],
  [430103, '贺龙体育中心', '芙蓉南路一段1号', 28.1803, 112.9865],
  [430103, '黄兴南路步行商业街', '黄兴南路302号', 28.1892, 112.9747],
  [430103, '省政府', '湘府中路8号', 28.1121, 112.9829],
  [430103, '白沙古井', '书院路白沙街1号', 28.1836, 112.9787],
  [430103, '红星国际会展中心', '芙蓉南路二段123号', 28.1049, 112.9919],
  [430104, '岳麓山东门', '麓山南路186号', 28.1862, 112.9434],
  [430104, '湖南大学', '麓山南路2号', 28.1794, 112.9429],
  [430104, '中南大学新校区食堂', '麓山南路932号', 28.1593, 112.9361],
  [430104, '橘子洲景区', '橘子洲头2号', 28.1803, 112.9606],
  [430104, '长沙西站', '枫林三路1098号', 28.2133, 112.8779],
  [430104, '奥克斯广场', '枫林三路599号', 28.2082, 112.9171],
  [430104, '渔人码头', '潇湘中路328号', 28.1976, 112.9559],
  [430104, '银盆岭公园', '银盆南路367号', 28.2243, 112.9514],
  [430104, '麓谷企业广场', '尖山路39号', 28.2291, 112.8897],
  [430105, '烈士公园北门', '三一大道203号', 28.2186, 112.9967],
  [430105, '世界之窗', '三一大道485号', 28.2213, 113.0467],
  [430105, '四方坪夜市', '四方坪路18号', 28.2322, 113.0035],
  [430105, '北辰三角洲', '湘江中路三段22号', 28.2345, 112.9812],
  [430105, '伍家岭生鲜市场', '芙蓉北路66号', 28.2257, 112.9872],
  [430111, '高桥大市场', '韶山中路180号', 28.1803, 113.0262],
  [430111, '长沙火车南站', '花侯路108号', 28.1468, 113.0649],
  [430111, '德思勤城市广场', '湘府中路18号', 28.1139, 113.0061],
  [430111, '红星农副产品批发市场', '韶山南路612号', 28.1012, 113.0057],
  [430111, '雨花亭', '劳动东路38号', 28.1677, 113.0019],
  [430111, '沙湾公园', '香樟路588号', 28.1497, 113.0386],
  [430111, '万家丽国际广场', '万家丽中路99号', 28.1892, 113.0343],
  [430121, '星沙通程广场', '开元中路151号', 28.2489, 113.0826],
  [430121, '中南汽车世界', '漓湘中路8号', 28.2347, 113.0912],
  [430121, '星沙大润发', '星沙大道22号', 28.2451, 113.0764],
  [430121, '松雅湖国家湿地公园', '板仓南路1号', 28.2694, 113.0887],
  [430202, '株洲火车站', '新华东路1号', 27.8363, 113.1496],
  [430202, '荷塘月色市场', '红旗中路126号', 27.8597, 113.1693],
  [430211, '神农城', '黄河北路88号', 27.8323, 113.0998],
  [430211, '天元大桥西', '泰山路317号', 27.8268, 113.1196],
  [430211, '湖南工业大学', '长江南路88号', 27.8186, 113.1061],
  [430304, '湘潭建设路口', '建设南路2号', 27.8719, 112.9421],
  [430304, '湘潭华银国际', '芙蓉大道216号', 27.8701, 112.9643],
  [430304, '河东农贸市场', '河东大道81号', 27.8564, 112.9362],
  [420103, '武汉国际广场', '解放大道690号', 30.5826, 114.2717],
  [420103, '汉口火车站', '发展大道185号', 30.6186, 114.2553],
  [420103, '新华路体育场', '新华路247号', 30.5961, 114.2718],
  [420106, '武昌火车站', '中山路642号', 30.5283, 114.3172],
  [420106, '中南商业广场', '中南路9号', 30.5379, 114.3325],
  [420106, '湖北省博物馆', '东湖路160号', 30.5618, 114.3654],
  [420106, '徐东销品茂', '徐东大街18号', 30.5871, 114.3465],
  [420106, '洪山广场', '武珞路456号', 30.5443, 114.3334],
  [420111, '光谷广场', '珞喻路726号', 30.5062, 114.4007],
]

const places: Place[] = PLACES.map(([district_id, name, street, lat, lng]) => {
  const region = regionOf(district_id)
  return {
    name,
    address: `${region.province}${region.city}${region.district}${street}`,
    lat,
    lng,
    province: { name: region.province, code: region.province_id },
    city: { name: region.city, code: region.city_id },
    district: { name: region.district, code: district_id },
  }
})

const NEARBY = 5_000

/** Simulates a map service: finds places by text, or around a position. */
export function findPlaces(c: Context): Response {
  const { search = '', city = '', lat, lng } = c.req.query()
  const metres = (place: Place) => (lat ? metresBetween({ lat: Number(lat), lng: Number(lng) }, place) : 0)
  const found = (search ? matching(search.replaceAll(/\s/g, '')) : places)
    .toSorted((a, b) => Number(b.city.name === city) - Number(a.city.name === city) || metres(a) - metres(b))
    .slice(0, 20)
  // The nearest place is returned however far away it is, so that every position gets an address.
  return c.json(search ? found : found.filter((place, index) => !index || metres(place) < NEARBY))
}

/** Returns the places that contain the longest possible part of the text, because a typed address rarely matches exactly. */
function matching(text: string): Place[] {
  for (let length = Math.min(text.length, 20); length >= Math.min(text.length, 3); length--) {
    for (let from = 0; from + length <= text.length; from++) {
      const piece = text.slice(from, from + length)
      const found = places.filter((place) => `${place.address}${place.name}`.includes(piece))
      if (found.length) return found
    }
  }
  return []
}
