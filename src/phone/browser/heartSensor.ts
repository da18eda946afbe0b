import { type HeartMeasurement, readHeartMeasurement } from '../../base/heartMeasurement.ts';
import { texts } from './texts.ts';

/** Heart-rate sensors over the browser's Bluetooth, by the public services that all of them speak. */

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
    /** Only in browsers that reach Bluetooth devices. */
    readonly bluetooth?: Bluetooth;
  }
}

/** The person picks a sensor; null when they change their mind, or can't. It has to follow a tap. */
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

/** Some browsers never give up on a sensor that is away. */
const MOST_LINKING_MS = 20_000;

/** Links the sensor while `work` runs. One that leaves meanwhile ends it. */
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

/** Calls `hear` with each measurement until the link ends. */
export async function followBeats(server: Server, hear: (beats: HeartMeasurement) => void): Promise<void> {
  const service = await server.getPrimaryService('heart_rate');
  const characteristic = await service.getCharacteristic('heart_rate_measurement');
  characteristic.addEventListener('characteristicvaluechanged', () => {
    const { value } = characteristic;
    if (value) hear(readHeartMeasurement(new Uint8Array(value.buffer, value.byteOffset, value.byteLength)));
  });
  await characteristic.startNotifications();
}
