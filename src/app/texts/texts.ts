import { chooseTexts, type TextsOf } from '../../base/defineTexts.ts';
import { isFrench, speakFor } from '../../base/language.ts';
import { phone } from '../../phone/phone.ts';
import { activityTexts } from './activity.ts';
import { activityListTexts } from './activityList.ts';
import { appInstallTexts } from './appInstall.ts';
import { appZoneTexts } from './appZone.ts';
import { backupTexts } from './backup.ts';
import { calendarTexts } from './calendar.ts';
import { compilerSiteTexts } from './compilerSite.ts';
import { garminTexts } from './garmin.ts';
import { gearTexts } from './gear.ts';
import { homeTexts } from './home.ts';
import { intervalsTexts } from './intervals.ts';
import { navigatorTexts } from './navigator.ts';
import { poiTexts } from './poi.ts';
import { routesTexts } from './routes.ts';
import { settingsTexts } from './settings.ts';
import { sharedTexts } from './shared.ts';
import { smartSensorTexts } from './smartSensor.ts';
import { sportModesTexts } from './sportModes.ts';
import { totalsTexts } from './totals.ts';
import { trainingProgramTexts } from './trainingProgram.ts';
import { watchSettingsTexts } from './watchSettings.ts';
import { weatherTexts } from './weather.ts';

const table = {
  ...navigatorTexts,
  ...sharedTexts,
  ...homeTexts,
  ...weatherTexts,
  ...activityListTexts,
  ...totalsTexts,
  ...calendarTexts,
  ...gearTexts,
  ...activityTexts,
  ...settingsTexts,
  ...poiTexts,
  ...routesTexts,
  ...garminTexts,
  ...backupTexts,
  ...sportModesTexts,
  ...smartSensorTexts,
  ...watchSettingsTexts,
  ...appZoneTexts,
  ...appInstallTexts,
  ...intervalsTexts,
  ...compilerSiteTexts,
  ...trainingProgramTexts,
};

export type Texts = TextsOf<typeof table>;

export let locale: string;
export let t: Texts;

/** Sets the language to the first locale that is given. The entry calls this before it loads any screen. */
export function settleLanguage(locales: readonly (string | null | undefined)[]): void {
  locale = speakFor(locales);
  t = chooseTexts(table, isFrench ? 1 : 0);
}

settleLanguage(reportedLocales());

function reportedLocales() {
  try {
    return phone().surroundings.locales();
  } catch {
    // Pages in frames and workers have no phone to ask. They keep the language that the app has set.
    return [isFrench ? 'fr' : 'en'];
  }
}
