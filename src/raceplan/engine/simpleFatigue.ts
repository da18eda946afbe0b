const FATIGUE_ONSET_H = 16;
const FATIGUE_PER_H = 0.01;
const FATIGUE_FLOOR = 0.8;
const SLEEP_RECOVERY_FACTOR = 8;
const SLEEP_DEBT_MIN_S = 7200;
const SLEEP_DEBT_RATE = 0.03;
const FULL_NIGHT_S = 28_800;

/** Slows a rider down with the hours awake, and a little more for the rest of the ride after each short night. */
export function createFatigue(awakeAtStartS = 0) {
  let awakeS = awakeAtStartS;
  let debt = 0;
  return {
    /** The fraction of full speed in the middle of a leg that would take `legS` at full speed. */
    factor(legS: number): number {
      const tooLongH = Math.max(0, (awakeS + legS / 2) / 3600 - FATIGUE_ONSET_H);
      return Math.max(FATIGUE_FLOOR, Math.max(FATIGUE_FLOOR, 1 - FATIGUE_PER_H * tooLongH) * (1 - debt));
    },
    awake(seconds: number): void {
      awakeS += seconds;
    },
    sleep(seconds: number): void {
      awakeS = Math.max(0, awakeS - SLEEP_RECOVERY_FACTOR * seconds);
      if (seconds >= SLEEP_DEBT_MIN_S) debt += SLEEP_DEBT_RATE * Math.max(0, 1 - seconds / FULL_NIGHT_S);
    },
  };
}
