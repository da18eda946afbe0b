import { expect, test } from 'vitest';
import { deviceName } from './deviceName.ts';

test.each([
  ['Ambit3 Peak', 'Ambit3 Peak'],
  ['GARMIN_CONNECT', 'Garmin Connect'],
  ['MANUAL', ''],
  ['constructor', 'constructor'],
])('"%s" shows as "%s"', (device, shown) => expect(deviceName(device)).toBe(shown));
