import { afterEach, describe, expect, test } from 'vitest';
import { dateLocale, either, isFrench, unbroken } from '../../base/language.ts';
import { locale, settleLanguage, t } from './texts.ts';

const inBoth = <Result>(read: () => Result): [Result, Result] => {
  settleLanguage(['en']);
  const english = read();
  settleLanguage(['fr']);
  return [english, read()];
};
afterEach(() => settleLanguage(['en']));

test('no text is empty in either language', () => {
  for (const texts of inBoth(() => t)) {
    expect(Object.entries(texts).filter(([, text]) => text === '')).toEqual([]);
  }
});

test.each<[(string | null | undefined)[], string, boolean, string]>([
  [['fr-BE', 'en'], 'fr-BE', true, 'fr-FR'],
  [['', 'FR_ca'], 'FR_ca', true, 'fr-FR'],
  [['de-DE', 'fr'], 'de-DE', false, 'en-GB'],
  [[undefined, null], 'en', false, 'en-GB'],
  [[undefined, ''], '', false, 'en-GB'],
])('the locales %j give %s', (locales, tag, french, forDates) => {
  settleLanguage(locales);
  expect([locale, isFrench, dateLocale]).toEqual([tag, french, forDates]);
});

test('no line breaks before a French punctuation mark', () => {
  const [, french] = inBoth(() => either('Full?', '« Pleine » : à 20 % ?'));
  expect(french).toBe('«\u00a0Pleine\u00a0»\u00a0: à 20\u00a0%\u00a0?');
});

describe('texts with values', () => {
  test.each<[() => string, string, string]>([
    [() => t.done(0), 'No new activities', 'Aucune nouvelle activité'],
    [() => t.done(1), '1 new activity', '1 nouvelle activité'],
    [
      () => t.poiRemoved('A', 1, 0),
      '“A” removed. 1 POI left on the watch.',
      '« A » retiré. Il reste 1 POI sur la montre.',
    ],
    [
      () => t.poiRemoved('A', 2, 2),
      '“A” removed. 2 POIs left on the watch. 2 empty entries (a name too long for the watch) were removed too.',
      '« A » retiré. Il reste 2 POI sur la montre. 2 entrées vides (un nom trop long pour la montre) ont aussi été retirées.',
    ],
    [() => t.backupRestoreDoneMsg(0, 0), 'This backup is empty.', 'Cette sauvegarde est vide.'],
    [
      () => t.backupRestoreDoneMsg(2, 1),
      'Restored: 2 routes and 1 POI written back to the watch.',
      'Restauré sur la montre : 2 itinéraires et 1 POI.',
    ],
    [() => t.sportModesWritingStep(1, 1), 'Saving…', 'Enregistrement…'],
    [() => t.sportModesWritingStep(2, 3), 'Saving 2/3…', 'Enregistrement 2/3…'],
    [() => t.weatherWind(12), 'Wind 12 km/h', 'Vent 12 km/h'],
    [() => t.weatherWind(12, t.weatherCardinals[5]), 'Wind SW 12 km/h', 'Vent SO 12 km/h'],
    [() => t.gearSoonCount(2), '2 services due soon', '2 entretiens bientôt à faire'],
    [
      () => t.appDataSavedMsg(1, 0, 2),
      'Saved 1 activity, 0 pieces of gear, 2 files.',
      'Sauvegardé : 1 activité, 0 équipement, 2 fichiers.',
    ],
  ])('%s', (read, english, french) => expect(inBoth(read)).toEqual([english, unbroken(french)]));
});
