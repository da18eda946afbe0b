import type { StandIn } from './types.ts';

export default {
  name: 'watch-maker',
  about: 'Orbit files of the day for GPS and GLONASS. No key.',
  services: { watchMaker: '' },
  begin: () => ({}),
  handle({ path }) {
    const kind = /^\/devices\/(gps|glonass)orbit\/binary$/.exec(path)?.[1];
    if (!kind) return { status: 404, text: 'not found' };
    return { bytes: orbitFile(kind, new Date()), type: 'application/octet-stream' };
  },
} satisfies StandIn;

/** The watch finds the day of the file in its header: year (high byte first), month, day from byte 6 on. */
function orbitFile(kind: string, day: Date) {
  const bytes = new Uint8Array(kind === 'gps' ? 70_000 : 45_000);
  let value = day.getUTCDate() + (kind === 'gps' ? 100 : 200);
  for (let at = 16; at < bytes.length; at++) {
    value = (value * 1_103_515_245 + 12_345) % 2 ** 31;
    bytes[at] = value >> 16;
  }
  const year = day.getUTCFullYear();
  bytes.set([year >> 8, year & 255, day.getUTCMonth() + 1, day.getUTCDate()], 6);
  return bytes;
}
