import { type HeartMeasurement, readHeartMeasurement } from '../../base/heartMeasurement.ts';
import { texts } from './texts.ts';

/** Reads heart-rate sensors over the browser's Bluetooth, through the standard services that all of them offer. */

interface Characteristic extends EventTarget {
  readonly value?: DataView;
  readValue(): Promise<DataView>;
  startNotifications(): Promise<Characteristic>;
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
    /** Exists only in browsers that support Bluetooth. */
    readonly bluetooth?: Bluetooth;
  }
}

/** Lets the person pick a sensor. Null if they cancel or the browser has no Bluetooth. Must follow a tap. */
export async function chooseSensor(): Promise<HeartSensor | null> {
  if (!navigator.bluetooth) return null;
  try {
    return await navigator.bluetooth.requestDevice({
      filters: [{ services: ['heart_rate'] }],
      optionalServices: ['battery_service', 'device_information'],
    });
  } catch (error) {
    if (error instanceof Error && error.name === 'NotFoundError') return null;
    throw error;
  }
}

/** Some browsers never stop trying to reach an absent sensor. */
const MOST_LINKING_MS = 20_000;

/** Connects the sensor while `work` runs. Fails if the sensor disconnects meanwhile. */
export async function withSensor<T>(
  sensor: HeartSensor,
  wait: (ms: number) => Promise<void>,
  work: (server: Server) => Promise<T>,
): Promise<T> {
  const gatt = sensor.gatt;
  if (!gatt) throw new Error(texts.sensorLost);
  let leave = () => {};
  const lost = new Promise<never>((_, reject) => {
    leave = () => reject(new Error(texts.sensorLost));
    sensor.addEventListener('gattserverdisconnected', leave, { once: true });
  });
  const tooLate = wait(MOST_LINKING_MS).then((): never => {
    throw new Error(texts.sensorSilent);
  });
  try {
    const server = await Promise.race([gatt.connect(), lost, tooLate]);
    return await Promise.race([work(server), lost]);
  } finally {
    sensor.removeEventListener('gattserverdisconnected', leave);
    gatt.disconnect();
  }
}

/** Calls `hear` with each measurement until the connection ends. */
export async function followBeats(server: Server, hear: (beats: HeartMeasurement) => void): Promise<void> {
  const service = await server.getPrimaryService('heart_rate');
  const characteristic = await service.getCharacteristic('heart_rate_measurement');
  characteristic.addEventListener('characteristicvaluechanged', () => {
    const { value } = characteristic;
    if (value) hear(readHeartMeasurement(new Uint8Array(value.buffer, value.byteOffset, value.byteLength)));
  });
  await characteristic.startNotifications();
}
