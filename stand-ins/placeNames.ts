/*
 * Answers a reverse lookup with the nearest town of a fixed list. The position is checked first,
 * then the user agent and the limit for that position, then the limit for all positions together,
 * and the first failure decides the answer. The counts live in the state, so they last until begin
 * makes a new one.
 */
import { limit } from './limits.ts';
import { notFound } from './requests.ts';
import type { StandIn } from './types.ts';

/** Towns that the stand-in knows, with their positions. */
const TOWNS: [string, number, number][] = [
  ['Quiberon', 47.484, -3.12],
  ['La Trinité-sur-Mer', 47.586, -2.997],
  ['Vannes', 47.658, -2.76],
  ['Lorient', 47.748, -3.366],
  ['Brest', 48.39, -4.486],
  ['Saint-Malo', 48.649, -2.026],
  ['Nantes', 47.218, -1.554],
  ['La Rochelle', 46.16, -1.151],
  ['Bordeaux', 44.838, -0.579],
  ['Biarritz', 43.483, -1.559],
  ['Leucate', 42.911, 3.03],
  ['Montpellier', 43.611, 3.877],
  ['Marseille', 43.296, 5.37],
  ['Hyères', 43.12, 6.129],
  ['Nice', 43.7, 7.268],
  ['Chamonix', 45.924, 6.87],
  ['Annecy', 45.899, 6.129],
  ['Grenoble', 45.188, 5.724],
  ['Lyon', 45.764, 4.836],
  ['Paris', 48.857, 2.352],
  ['Lille', 50.629, 3.057],
  ['Strasbourg', 48.573, 7.752],
  ['Genève', 46.204, 6.143],
  ['London', 51.507, -0.128],
  ['Brussels', 50.85, 4.351],
  ['Amsterdam', 52.37, 4.895],
  ['Helsinki', 60.17, 24.938],
  ['Tarifa', 36.014, -5.604],
];
const FARTHEST_KM = 150;

interface State {
  /** Whether one more request is allowed now. */
  mayAsk(): boolean;
  /** The same for each position, because repeated requests for one position are blocked. */
  mayAskAgain: Map<string, () => boolean>;
}

export default {
  name: 'place-names',
  about: 'The nearest of some known towns. No key.',
  services: { nominatim: '' },
  begin: () => ({ mayAsk: limit(1, 1000), mayAskAgain: new Map() }),
  handle({ path, query, headers }, state) {
    const [latitude, longitude] = ['lat', 'lon'].map((name) => Number(query.get(name) ?? Number.NaN));
    if (path !== '/reverse') return notFound();
    // The range test is negated because NaN fails every comparison, so a missing or unreadable
    // coordinate is refused here too.
    if (
      latitude === undefined ||
      longitude === undefined ||
      !(Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180)
    ) {
      return { status: 400, json: { error: { code: 400, message: 'Invalid position' } } };
    }
    // Made from the parsed numbers, so 47.50 and 47.5 share one count.
    const position = `${latitude} ${longitude}`;
    // Five requests an hour for each position. The limiter must be stored, or every request would
    // start a new count.
    const mayAskAgain = state.mayAskAgain.get(position) ?? limit(5, 3_600_000);
    state.mayAskAgain.set(position, mayAskAgain);
    // A wrong user agent ends the test early and uses up nothing of the position's limit.
    if (!/^dravik/.test(headers['user-agent'] ?? '') || !mayAskAgain()) {
      return { status: 403, text: 'Access blocked: see the usage policy' };
    }
    // A request refused here has already used one of its position's five.
    if (!state.mayAsk()) return { status: 429, text: 'Too Many Requests' };
    const near = TOWNS.map(([town, lat, lon]) => {
      // Degrees of longitude shrink away from the equator: at latitude 60 the cosine is 0.5, so
      // one degree east counts as half a degree, about 55.6 km.
      const east = (lon - longitude) * Math.cos((latitude * Math.PI) / 180);
      return { town, km: Math.hypot(lat - latitude, east) * 111.2 };
    }).sort((a, b) => a.km - b.km)[0];
    // This failure has no error status, so the caller must look for the error field.
    if (!near || near.km > FARTHEST_KM) return { json: { error: 'Unable to geocode' } };
    return {
      json: {
        display_name: near.town,
        lat: String(latitude),
        lon: String(longitude),
        address: { town: near.town },
      },
    };
  },
} satisfies StandIn<State>;
