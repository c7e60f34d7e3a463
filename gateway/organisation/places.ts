/** Cities with the GCJ-02 coordinates of their centres. */
export const cities = {
  杭州: [120.15507, 30.274084],
  上海: [121.473701, 31.230416],
  苏州: [120.585316, 31.298886],
  宁波: [121.550357, 29.874557],
  南京: [118.796877, 32.060255],
  广州: [113.264385, 23.129112],
  深圳: [114.057868, 22.543099],
  佛山: [113.121416, 23.021548],
  厦门: [118.089425, 24.479834],
} as const satisfies Record<string, readonly [longitude: number, latitude: number]>

export type City = keyof typeof cities
export const cityNames = Object.keys(cities) as City[]

export const streets = ['文一西路', '滨江大道', '科技园路', '工业大道', '人民路', '建设路', '望江街', '创新路']

/** Where the companies have their offices, by the id of the company; in GCJ-02. */
export const workplaces: Record<string, { address: string; longitude: number; latitude: number }> = {
  1001: workplace('杭州'),
  1002: workplace('苏州'),
}

function workplace(city: City) {
  const [longitude, latitude] = cities[city]
  return { address: `${city}市高新区科技园`, longitude, latitude }
}
