/*
 * Ties device calls to a connection that can end at any moment: plugging in opens a line,
 * unplugging ends it with a reason, and calls run against the line present at their start.
 */
import { either } from '../base/language.ts';
import { CodedError } from '../phone/nativeModules.ts';
import type { CallRunner } from './callControl.ts';
import { type Line, openLine } from './line.ts';

/** A device's cable or Bluetooth link. Calls that are under way fail as soon as it ends. */
export function createCable(control: CallRunner, absentCode: string, absentText: string) {
  let line: Line | undefined;
  return {
    plugIn() {
      line ??= openLine();
    },
    unplug(reason = either('The cable was pulled out', 'Le câble a été débranché')) {
      line?.end(reason);
      line = undefined;
    },
    isPlugged: () => line !== undefined,
    line: () => line,
    call<T>(operation: string, args: unknown[], work: (line: Line) => T | Promise<T>): Promise<T> {
      // Taken before the runner's delay, so a call keeps its old line even if the cable is plugged
      // in again meanwhile.
      const own = line;
      const run = control.run(operation, args, () => {
        if (!own) throw new CodedError(absentCode, absentText);
        own.check();
        return work(own);
      });
      return own ? own.during(run) : run;
    },
  };
}
