import { notFound } from './requests.ts';
import type { StandIn } from './types.ts';

const HERE = { latitude: 47.586, longitude: -2.997, city: 'La Trinité-sur-Mer' };

/** Two services that locate a network address, each with its own form of answer. */
export default {
  name: 'ip-location',
  about: 'The position of this network address, from two services. No key.',
  services: { ipLocation: '/first', ipLocationFallback: '/second' },
  begin: () => ({}),
  handle({ path }) {
    if (path === '/first/json/') return { json: HERE };
    if (path === '/second/v1/ip/geo.json') {
      return { json: { ...HERE, latitude: String(HERE.latitude), longitude: String(HERE.longitude) } };
    }
    return notFound();
  },
} satisfies StandIn;
