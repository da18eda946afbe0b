import type { DeskAction } from './desk.ts';
import { type SportKind, sportKinds } from './generator/activities.ts';

const sportLabels: Record<SportKind, string> = {
  run: 'Run',
  trailRun: 'Trail run',
  ride: 'Ride',
  indoorRide: 'Indoor ride',
  hike: 'Hike',
  poolSwim: 'Pool swim',
  openWaterSwim: 'Open-water swim',
  windsurf: 'Windsurfing',
  sail: 'Sailing',
};

/** The actions that record a new activity, for the sports that the device supports. */
export const recordActions = (
  record: (sport: SportKind) => unknown,
  sports: readonly SportKind[] = sportKinds,
): DeskAction[] =>
  sports.map((sport) => ({
    id: `record-${sport}`,
    label: sportLabels[sport],
    menu: 'Record',
    run: async () => void (await record(sport)),
  }));
