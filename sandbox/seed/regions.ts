import type { Region } from '@/common/regions'

const CITIES = {
  北京市: '北京市',
  上海市: '上海市',
  江苏省: '南京市 苏州市 无锡市 常州市',
  浙江省: '杭州市 宁波市 温州市 绍兴市',
  安徽省: '合肥市 芜湖市 黄山市',
  广东省: '广州市 深圳市 佛山市',
  四川省: '成都市 绵阳市 宜宾市',
}

/** The provinces and cities to choose from: a small part of the country, in the form of the real region file. */
export const REGIONS: Region[] = Object.entries(CITIES).map(([label, cities]) => ({
  label,
  children: cities.split(' ').map((city) => ({ label: city, children: [{ label: '市辖区' }] })),
}))
