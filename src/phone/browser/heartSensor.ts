import { texts } from './texts.ts';

/** Heart-rate sensors over the browser's Bluetooth, by the public services that all of them speak. */

interface Characteristic extends EventTarget {
  readonly value?: DataView;
  readValue(): Promise<DataView>;
  startNotifications(): Promise<Characteristic>;
  stopNotifications(): Promise<Characteristic>;
}

interface Server {
  getPrimaryService(name: string): Promise<{ getCharacteristic(name: string): Promise<Characteristic> }>;
}

export interface HeartSensor extends EventTarget {
  readonly id: string;
  readonly name?: string;
  readonly gatt?: { connect(): Promise<Server>; disconnect(): void };
  forget?(): Promise<void>;
}

interface Bluetooth {
  requestDevice(options: {
    filters: { services: string[] }[];
    optionalServices: string[];
  }): Promise<HeartSensor>;
}

declare global {
  interface Navigator {
    /** Only in browsers that reach Bluetooth devices. */
    readonly bluetooth?: Bluetooth;
  }
}

/** The person picks a sensor; null when they change their mind. It has to follow a tap. */
export async function chooseSensor(): Promise<HeartSensor | null> {
  try {
    return await navigator.bluetooth!.requestDevice({
      filters: [{ services: ['heart_rate'] }],
      optionalServices: ['battery_service', 'device_information'],
    });
  } catch (error) {
    if (error instanceof Error && error.name === 'NotFoundError') return null;
    throw error;
  }
}

/** Links the sensor while `work` runs. One that leaves meanwhile ends it. */
export async function withSensor<T>(sensor: HeartSensor, work: (server: Server) => Promise<T>): Promise<T> {
  const gatt = sensor.gatt;
  if (!gatt) throw new Error(texts.sensorLost);
  let leave = () => {};
  const lost = new Promise<never>((_, reject) => {
    leave = () => reject(new Error(texts.sensorLost));
    sensor.addEventListener('gattserverdisconnected', leave, { once: true });
  });
  try {
    return await Promise.race([gatt.connect().then(work), lost]);
  } finally {
    sensor.removeEventListener('gattserverdisconnected', leave);
    gatt.disconnect();
  }
}

export interface Beats {
  bpm: number;
  /** From beat to beat. */
  rrMs: number[];
}

/** Calls `hear` with each measurement; answers the function that ends it. */
export async function followBeats(
  server: Server,
  hear: (beats: Beats) => void,
): Promise<() => Promise<void>> {
  const service = await server.getPrimaryService('heart_rate');
  const characteristic = await service.getCharacteristic('heart_rate_measurement');
  const changed = () => {
    if (characteristic.value) hear(parseBeats(characteristic.value));
  };
  characteristic.addEventListener('characteristicvaluechanged', changed);
  await characteristic.startNotifications();
  return async () => {
    characteristic.removeEventListener('characteristicvaluechanged', changed);
    await characteristic.stopNotifications().catch(() => {});
  };
}

const WIDE_RATE = 1;
const HAS_ENERGY = 8;
const HAS_INTERVALS = 16;

export function parseBeats(value: DataView): Beats {
  const flags = value.getUint8(0);
  const bpm = flags & WIDE_RATE ? value.getUint16(1, true) : value.getUint8(1);
  const rrMs: number[] = [];
  let at = flags & WIDE_RATE ? 3 : 2;
  if (flags & HAS_ENERGY) at += 2;
  // In parts of 1,024 to the second.
  if (flags & HAS_INTERVALS) {
    for (; at + 1 < value.byteLength; at += 2) rrMs.push((value.getUint16(at, true) * 1000) / 1024);
  }
  return { bpm, rrMs };
}
