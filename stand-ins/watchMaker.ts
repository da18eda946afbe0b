/*
 * Makes orbit files and firmware images on request and keeps no state between requests. The
 * handler tries the orbit paths first, then splits the path into folder, model and file, and
 * answers 404 when the model has no entry or the file is absent. The newest-version answer needs
 * the key, and its address leads back into the firmware folder here, which is served without one.
 */
import { firmwareImage } from '../src/virtual/watch/bootloader.ts';
import { notFound, segmentsOf } from './requests.ts';
import type { Answer, StandIn } from './types.ts';

const APP_KEY = 'standin0'.repeat(8);

/** The newest firmware for each model that the service knows. */
const FIRMWARE = new Map([
  ['Emu', { version: '2.5.18', date: '2026-03-02' }],
  ['Jabiru', { version: '2.1.4', date: '2025-11-20' }],
  ['Hoopoe', { version: '1.9.0', date: '2026-05-11' }],
  ['Bluebird', { version: '2.5.8', date: '2025-09-02' }],
  ['Duck', { version: '2.1.0', date: '2025-09-02' }],
  ['Colibri', { version: '2.1.0', date: '2025-09-02' }],
  ['Greentit', { version: '2.1.0', date: '2025-09-02' }],
]);

export default {
  name: 'watch-maker',
  about: 'Today’s orbit files for GPS and GLONASS, and firmware for some watch models.',
  services: { watchMaker: '' },
  environment: { DEVICE_SERVICE_APPKEY: APP_KEY },
  begin: () => ({}),
  handle({ path, query, address }) {
    const kind = /^\/devices\/(gps|glonass)orbit\/binary$/.exec(path)?.[1];
    if (kind) return { bytes: orbitFile(kind, new Date()), type: 'application/octet-stream' };
    const [folder, model = '', file] = segmentsOf(path);
    const firmware = FIRMWARE.get(model);
    if (!firmware || !file) return notFound();
    if (folder === 'firmware') return { bytes: firmwareImage(model, firmware.version) };
    return query.get('appkey') === APP_KEY
      ? newest(model, firmware, address)
      : { status: 403, text: 'Forbidden' };
  },
} satisfies StandIn;

const newest = (
  model: string,
  { version, date }: { version: string; date: string },
  address: string,
): Answer => ({
  json: {
    LatestFirmwareVersion: version,
    FirmwareUploadDate: `${date}T09:00:00Z`,
    ReleaseType: 'Release',
    LatestFirmwareURI: `${address}/firmware/${model}/${model}-${version}.sfi`,
  },
});

/** The watch finds the file's day in its header, from byte 6: the year (high byte first), the month and the day. */
function orbitFile(kind: string, day: Date) {
  const bytes = new Uint8Array(kind === 'gps' ? 70_000 : 45_000);
  // The start value comes from the UTC day of the month and the kind, so the 5th gives 105 or 205,
  // and repeated requests on one day get the same bytes.
  let value = day.getUTCDate() + (kind === 'gps' ? 100 : 200);
  for (let at = 16; at < bytes.length; at++) {
    value = (value * 1_103_515_245 + 12_345) % 2 ** 31;
    // The shift leaves up to 15 bits, of which the array keeps the low 8.
    bytes[at] = value >> 16;
  }
  // 2026 becomes 7 and 234, as 7 * 256 + 234 = 2026. getUTCMonth counts from 0, hence the 1 added
  // below.
  const year = day.getUTCFullYear();
  bytes.set([year >> 8, year & 255, day.getUTCMonth() + 1, day.getUTCDate()], 6);
  return bytes;
}
