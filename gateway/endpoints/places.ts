/*
 * Answers address questions from a fixed list of made-up places, built once when the module loads
 * by combining each city with the landmarks and streets. Searching by keyword and finding the
 * nearest address both read this list, while the map is drawn from the request's numbers alone.
 */
import { type Call, demand, type Endpoints, FileReply } from '../call.ts'
import { map } from '../organisation/pictures.ts'
import { cities, cityNames, streets } from '../organisation/places.ts'

const landmarks = ['科技园', '火车站', '人民广场', '会展中心', '工业园', '万象城']

/**
 * The offsets spread places around the city's coordinates. Index 6 gets 6 % 4 * 0.012 = 0.024 of
 * longitude, 6 % 5 * 0.009 = 0.009 of latitude and the first district.
 */
const suggestions = cityNames.flatMap(city => [...landmarks, ...streets].map((name, index) => ({
  title: `${city}${name}`,
  city: `${city}市`,
  district: ['高新区', '滨江区', '新城区'][index % 3]!,
  location: { lng: cities[city][0] + index % 4 * 0.012, lat: cities[city][1] + index % 5 * 0.009 },
})))

/** Plays the outside service for addresses and places. Coordinates are GCJ-02. */
export const places: Endpoints<Call> = {
  'GET /place/address': ({ query }) => {
    const [longitude, latitude] = [Number(demand(query, 'longitude')), Number(demand(query, 'latitude'))]
    const distance = ({ location }: typeof suggestions[number]) =>
      Math.hypot(location.lng - longitude, location.lat - latitude)
    // The distance is in plain degrees, which serves for comparing but is no length. On a tie the
    // earlier place stays.
    const nearest = suggestions.reduce((best, each) => distance(each) < distance(best) ? each : best)
    // The title begins with the city, which the address already has, so its first two characters
    // are cut. This relies on city names of two characters.
    return { address: `${nearest.city}${nearest.district}${nearest.title.slice(2)}` }
  },

  'GET /place/suggestions': ({ query }) =>
    suggestions.filter(({ title }) => title.includes(demand(query, 'keyword'))).slice(0, 10),

  'GET /place/map': ({ query }) =>
    new FileReply('image/svg+xml', map(Number(demand(query, 'longitude')), Number(demand(query, 'latitude')), Number(demand(query, 'width')))),
}
