import { flag, preference } from '../phone/preferences.ts';

const racePlanInMenu = preference('race:enabled', flag, false);

/** Whether the home menu shows the race planner. */
export const isRacePlanEnabled = (): Promise<boolean> => racePlanInMenu.get();

/** Never rejects: the choice holds for the running app whether it is stored or not. */
export const setRacePlanEnabled = (shown: boolean): Promise<void> => racePlanInMenu.keep(shown);
