/*
 * Simulates bathroom scales that broadcast their readings to the phone's radio. While a person
 * stands on a scale, a timer produces readings; the radio encodes each as an advertisement and
 * emits it, but only while the app is scanning. All scales placed on one radio share that scanning
 * state, whereas the person and the timer belong to each scale alone.
 */
import type { ScaleBleEvents, ScaleBleModule } from '../../phone/modules/scaleBle.ts';
import { phone } from '../../phone/phone.ts';
import { type CallControl, createCallRunner } from '../callControl.ts';
import type { EventSource } from '../events.ts';
import { type Random, seeded } from '../generator/random.ts';

/** A person on a scale. Without an impedance, they are wearing shoes. */
export interface PersonOnScale {
  weightKg: number;
  impedanceOhm?: number;
}

export interface BathroomScale {
  stepOn(person: PersonOnScale): void;
  stepOff(): void;
  person(): PersonOnScale | null;
}

/** The scales that the phone's radio can hear. */
export interface ScaleRadio {
  module: ScaleBleModule;
  control: CallControl;
  isScanning(): boolean;
  place(address: string, rssi: number, onChange?: () => void): BathroomScale;
  /** Makes the phone's scan fail. */
  breakScan(code: number): void;
}

/**
 * With the limits below, the sixth reading is the first locked one, after 1.8 s, and the scale
 * goes off at the 101st, after 30.3 s.
 */
const EVERY_MS = 300;
/** The number of readings before the display locks. */
const SETTLING = 5;
/** After this many readings, the scale switches itself off. */
const MOST_READINGS = 100;

export function createScaleRadio(events: EventSource<ScaleBleEvents>): ScaleRadio {
  const control = createCallRunner();
  let scanning = false;
  const scan = (on: boolean) => () => {
    scanning = on;
  };
  return {
    control,
    isScanning: () => scanning,
    module: {
      on: events.on,
      start: () => control.run('start', [], scan(true)),
      stop: () => control.run('stop', [], scan(false)),
    },
    breakScan(code) {
      // Cleared before the event, so that a listener already finds the scan stopped.
      scanning = false;
      events.emit('ScaleBleError', { code });
    },
    place(address, rssi, onChange = () => {}) {
      // Seeded by the address, so a scale repeats the same filler bytes and signal changes in each
      // run.
      const random = seeded(address);
      return createScale((reading) => {
        if (!scanning) return;
        const hex = advertisement(address, reading, random);
        events.emit('ScaleBleAdvert', { hex, rssi: rssi + random.whole(-3, 3) });
      }, onChange);
    },
  };
}

interface Reading extends PersonOnScale {
  isLocked: boolean;
}

function createScale(tell: (reading: Reading) => void, onChange: () => void): BathroomScale {
  let person: PersonOnScale | null = null;
  let stop = () => {};
  const stepOff = () => {
    // Stepping off twice has no effect, so the final reading is sent once.
    if (!person) return;
    const { weightKg } = person;
    person = null;
    stop();
    // A last unlocked reading of 4 %: 70 kg leaves 2.8 kg on the display.
    tell({ weightKg: weightKg * 0.04, isLocked: false });
    onChange();
  };
  return {
    person: () => person,
    stepOff,
    stepOn(next) {
      // Ends the timer of the person before, whose readings would otherwise mix with the new ones.
      stop();
      person = next;
      let readings = 0;
      stop = phone().clock.every(EVERY_MS, () => {
        readings++;
        if (readings > MOST_READINGS) return stepOff();
        const isLocked = readings > SETTLING;
        // The weight climbs in equal parts. For 80 kg the readings are 16, 32, 48, 64 and 80, and
        // the next one is locked at 80.
        tell({
          ...next,
          weightKg: isLocked ? next.weightKg : (next.weightKg * readings) / SETTLING,
          isLocked,
        });
      });
      onChange();
    },
  };
}

function advertisement(
  address: string,
  { weightKg, impedanceOhm = 0, isLocked }: Reading,
  random: Random,
): string {
  const bytes = new DataView(new ArrayBuffer(20));
  for (let at = 0; at < 20; at++) bytes.setUint8(at, random.whole(0, 255));
  bytes.setUint8(0, 1);
  // The address is stored backwards, with its first part at byte 6 and its last at byte 1.
  address.split(':').forEach((part, i) => {
    bytes.setUint8(6 - i, Number.parseInt(part, 16));
  });
  // The weight takes three bytes. The impedance then overwrites the fourth.
  bytes.setUint32(10, Math.round(weightKg * 1000), true);
  // In the other order, the weight's top byte would replace the low byte here, and 500 ohms would
  // turn into 256.
  bytes.setUint16(13, impedanceOhm, true);
  bytes.setUint8(15, isLocked ? 1 : 0);
  return Array.from(new Uint8Array(bytes.buffer), (byte) => byte.toString(16).padStart(2, '0')).join('');
}
