/*
 * Lets the person pick a belt, then reads its battery level, device facts and a heart rate within
 * one connection. The chosen belt is kept between scans, so the picker opens only while none is
 * held; a failure during the connection or `forget` drops it. An unreadable battery level or fact
 * leaves a placeholder, whereas a failure to follow the beats fails the scan.
 */
import type { AmbitSmartSensorModule, SmartSensorInfo } from '../modules/ambitSmartSensor.ts';
import { chooseSensor, followBeats, type HeartSensor, withSensor } from './heartSensor.ts';
import { texts } from './texts.ts';

/** The longest wait for a heartbeat: a belt that nobody wears measures nothing. */
const FIRST_BEAT_MS = 5000;

const FACTS = {
  manufacturer: 'manufacturer_name_string',
  model: 'model_number_string',
  fwRevision: 'firmware_revision_string',
  hwRevision: 'hardware_revision_string',
  swRevision: 'software_revision_string',
} as const;

/** The watch's heart-rate belt. Browsers don't reveal its serial number. */
export function heartBelt(wait: (ms: number) => Promise<void>): AmbitSmartSensorModule {
  let belt: HeartSensor | null = null;
  return {
    async scan() {
      belt ??= await chooseSensor();
      if (!belt && !navigator.bluetooth) throw new Error(texts.noBluetooth);
      if (!belt) return { found: false };
      const info: SmartSensorInfo = { found: true };
      await withSensor(belt, wait, async (server) => {
        const read = async (service: string, name: string) =>
          (await (await server.getPrimaryService(service)).getCharacteristic(name)).readValue();
        const level = await read('battery_service', 'battery_level').catch(() => null);
        // A true level of 0 stays 0; -1 means that it couldn't be read.
        info.batteryPercent = level?.getUint8(0) ?? -1;
        for (const [fact, name] of Object.entries(FACTS)) {
          const value = await read('device_information', name).catch(() => null);
          info[fact as keyof typeof FACTS] = value && new TextDecoder().decode(value).replace(/\0+$/, '');
        }
        info.heartRateBpm = await new Promise<number>((resolve, reject) => {
          // A rate of 0 counts as no beat yet. The first other rate settles the promise, and later
          // beats or the timer change nothing.
          followBeats(server, ({ bpm }) => bpm && resolve(bpm)).catch(reject);
          wait(FIRST_BEAT_MS).then(() => resolve(-1));
        });
      }).catch((error) => {
        belt = null;
        throw error;
      });
      return info;
    },
    async forget() {
      await belt?.forget?.();
      belt = null;
    },
  };
}
