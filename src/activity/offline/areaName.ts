import { fmtDate } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { phone } from '../../phone/phone.ts';
import { withTimeout } from '../../phone/withTimeout.ts';
import { fetchPlaceName } from '../../weather/weatherRequests.ts';
import type { MapBounds } from '../panel/mapHooks.ts';

/** The download can't finish before this. */
const PLACE_LIMIT_MS = 3000;

/** Names an area after the place in its centre, or else after the day. */
export async function nameOf({ minLat, maxLat, minLon, maxLon }: MapBounds): Promise<string> {
  const asked = fetchPlaceName((minLat + maxLat) / 2, (minLon + maxLon) / 2);
  const place = await withTimeout(asked, PLACE_LIMIT_MS, 'The place’s name').catch(() => '');
  if (place) return place;
  const today = fmtDate(phone().clock.now());
  return either(`Area saved ${today}`, `Zone du ${today}`);
}
