/*
 * Simulates a heart-rate strap: measure goes through the call runner, is refused unless the strap
 * is worn, and then makes up beat intervals second by second on the phone's clock. The worn flag
 * is shared, so wear can change the outcome of a measurement already under way.
 */
import { either } from '../../base/language.ts';
import { sleep } from '../../phone/clock.ts';
import type { HrStrapModule } from '../../phone/modules/hrStrap.ts';
import { CodedError } from '../../phone/nativeModules.ts';
import { phone } from '../../phone/phone.ts';
import { createCallRunner } from '../callControl.ts';
import { type Random, seeded } from '../generator/random.ts';
import { restingBeats } from './restingBeats.ts';

/** With `haste`, a measurement is this many times faster than real time. */
export function createChestStrap({ haste = 1 } = {}) {
  const control = createCallRunner();
  let worn = false;
  let measurements = 0;

  const measure = async (seconds: number) => {
    const { clock } = phone();
    // The number in the seed gives successive measurements different beats, while a new strap
    // starts the same series again.
    const random: Random = seeded(`strap ${++measurements}`);
    const rrMs: number[] = [];
    const nextBeat = restingBeats(random, 54, 45);
    // Beats are recorded only while the strap is worn.
    for (let second = 0, heardMs = 0; second < seconds; second++) {
      await sleep(clock, 1000 / haste);
      // Beats longer than a second carry over: intervals of 1111 ms put heardMs at 1111, 2222 and
      // 3333 after three rounds.
      while (heardMs < (second + 1) * 1000) {
        const rr = nextBeat(heardMs / 1000);
        heardMs += rr;
        if (worn) rrMs.push(Math.round(rr));
      }
    }
    return { rrMs, mac: 'D0:39:72:A1:5C:08', name: 'HW9 24061' };
  };

  const module: HrStrapModule = {
    measure: (seconds, device) =>
      control.run('measure', [seconds, device], () => {
        if (!worn)
          throw new CodedError(
            'STRAP_NOT_FOUND',
            either('No heart-rate strap found', 'Aucune ceinture cardio trouvée'),
          );
        return measure(seconds);
      }),
  };
  return {
    control,
    module,
    wear(on: boolean) {
      worn = on;
    },
    isWorn: () => worn,
  };
}
