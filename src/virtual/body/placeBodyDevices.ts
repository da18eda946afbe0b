/*
 * Builds the simulated health devices, then returns their phone modules together with the desk
 * entries that operate them. Desk actions change a device's state, and changed is either called
 * here or passed to the device; status and actions are functions that read the state afresh when
 * called. The sleep band's state is also kept in storage: it is read back before the band is
 * created and written again on each change.
 */
import type { DeviceGroup, GroupSurroundings } from '../allDevices.ts';
import type { DeskAction, DeskDevice } from '../desk.ts';
import { seeded } from '../generator/random.ts';
import { keep, readKept } from '../keptFiles.ts';
import { type BathroomScale, createScaleRadio, type PersonOnScale } from './bathroomScale.ts';
import { createChestStrap } from './chestStrap.ts';
import { createSleepBand } from './sleepBand.ts';
import { createSmartSensor } from './smartSensor.ts';

const NIGHT_MINUTES = 8 * 60;
/** Measures two minutes of heartbeats in twelve seconds. */
const HASTE = 10;

type BodyModules = 'ScaleBle' | 'HrStrap' | 'PolarSleep' | 'AmbitSmartSensor';

export async function placeBodyDevices({
  eventsOf,
  changed,
}: GroupSurroundings): Promise<DeviceGroup<BodyModules>> {
  const radio = createScaleRadio(eventsOf('ScaleBle'));
  const strap = createChestStrap({ haste: HASTE });
  const belt = createSmartSensor(changed);
  // The callback names band before it is declared, which works because it runs only on later
  // changes; calling it during createSleepBand would throw.
  const keepBand = () => {
    changed();
    void keep('sleep-band', () => JSON.stringify(band.state));
  };
  const band = createSleepBand(keepBand, await readKept('sleep-band', JSON.parse));

  return {
    modules: {
      ScaleBle: radio.module,
      HrStrap: strap.module,
      PolarSleep: band.module,
      AmbitSmartSensor: belt.module,
    },
    devices: [
      scaleOnDesk(radio.place('A4:C1:38:0F:2E:9B', -52, changed), {
        id: 'scale',
        name: 'Bathroom scale',
        about: 'Sends its readings while somebody stands on it.',
        weightKg: 72.4,
      }),
      scaleOnDesk(radio.place('A4:C1:38:77:41:D0', -83, changed), {
        id: 'other-scale',
        name: 'The neighbours’ scale',
        about: 'The phone hears it through the wall.',
        weightKg: 91.3,
      }),
      {
        id: 'strap',
        group: 'Health',
        name: 'Heart-rate strap',
        about: 'Here it measures two minutes of heartbeats in twelve seconds.',
        status: () => [strap.isWorn() ? 'Worn' : 'Not worn'],
        actions: () => [
          does('wear', strap.isWorn() ? 'Take off' : 'Put on', () => {
            strap.wear(!strap.isWorn());
            changed();
          }),
        ],
      },
      {
        id: 'band',
        group: 'Health',
        name: 'Verity Sense',
        about: 'Records a night on its own, once the app has started it.',
        status: () => [
          band.state.isOn ? 'Worn' : 'In its case',
          ...(band.state.recordsSinceMs === null ? [] : ['Recording']),
        ],
        // A night can be slept only while the band is worn and recording, since sleepFor lengthens
        // a running recording.
        actions: () => [
          does('wear', band.state.isOn ? 'Put into its case' : 'Put on', () =>
            band.switchOn(!band.state.isOn),
          ),
          {
            ...does('sleep', 'Sleep a night', () => band.sleepFor(NIGHT_MINUTES)),
            disabled: !band.state.isOn || band.state.recordsSinceMs === null,
          },
        ],
      },
      {
        id: 'smart-sensor',
        group: 'Health',
        name: 'Smart Sensor',
        about: 'The watch’s heart-rate strap, which the phone can read too.',
        status: () => [
          belt.state.isWorn ? 'Worn' : 'Not worn',
          ...(belt.state.isKnown ? ['Known to the phone'] : []),
        ],
        actions: () => [
          does('wear', belt.state.isWorn ? 'Take off' : 'Put on', () => {
            // The belt's state is set directly, so changed must follow by hand; band.switchOn
            // reports its own change.
            belt.state.isWorn = !belt.state.isWorn;
            changed();
          }),
        ],
      },
    ],
    isInUse: () => false,
  };
}

const does = (id: string, label: string, action: () => void): DeskAction => ({
  id,
  label,
  // Being async turns an exception in the action into a rejected promise.
  run: async () => action(),
});

type ScaleFacts = Pick<DeskDevice, 'id' | 'name' | 'about'> & { weightKg: number };

function scaleOnDesk(scale: BathroomScale, { weightKg, ...facts }: ScaleFacts): DeskDevice {
  // Seeding by id gives each scale its own series of weights, the same after a restart.
  const random = seeded(facts.id);
  // Returns an action instead of stepping on at once; weight and impedance are drawn when it runs,
  // so they can differ between visits.
  const stepOn =
    (inShoes: boolean, kg = weightKg) =>
    () => {
      // Shifts the weight in steps of 0.05 kg: a draw of 7 turns 72.4 into 72.75.
      const person: PersonOnScale = { weightKg: kg + random.whole(-12, 12) * 0.05 };
      // Shoes leave the person without an impedance.
      scale.stepOn(inShoes ? person : { ...person, impedanceOhm: random.whole(498, 524) });
    };
  return {
    ...facts,
    group: 'Health',
    status: () => {
      const person = scale.person();
      return [person ? `${person.weightKg.toFixed(2)} kg on it` : 'Nobody is on it'];
    },
    // While somebody is on the scale, stepping off is the only choice. The other person weighs
    // 0.85 × 72.4 = 61.54 kg before the shift.
    actions: () =>
      scale.person()
        ? [does('off', 'Step off', scale.stepOff)]
        : [
            does('on', 'Step on', stepOn(false)),
            does('on-in-shoes', 'Step on in shoes', stepOn(true)),
            does('other-on', 'Somebody else steps on', stepOn(false, 0.85 * weightKg)),
          ],
  };
}
