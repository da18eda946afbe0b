/*
 * Offers a search for good bedtimes and shows its result. The button starts the search in the
 * planner, which puts progress and report into the store; this card only displays them. The report
 * opens with the ride without sleep as a yardstick, followed by the options, each of which can be
 * applied to the plan. Colours and words for sleepiness all derive from the band of an option.
 */
import { Button } from '../../app/kit/Button.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { plainNumber, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { fmtDur } from '../engine/durationText.ts';
import type { SleepOption } from '../engine/sleepOptions.ts';
import { fmtClockDay } from './planFigures.ts';
import type { Planner, PlannerProps } from './planner.ts';
import { SignalNote } from './signals.tsx';

/** Compares bedtimes and lengths of sleep. */
export function SleepOptions({ planner }: PlannerProps) {
  // Falsy until there is a report; the card then explains what the search does. A report without
  // options still shows the baseline, with a sentence in place of the note.
  const report = useStore(planner, (state) => state.sleepOptions);
  // Null means that no search is running. The button tests for null itself, so it is disabled from
  // the first moment, even before a total is known.
  const search = useStore(planner, (state) => state.sleepSearch);
  return (
    <Section title={either('Suggest my sleep', 'Quand dormir ?')}>
      {report ? (
        <>
          <SignalNote signal={bandSignals[report.baseline.band]}>{withoutSleep(report.baseline)}</SignalNote>
          {report.options.map((option) => (
            <OptionRow key={`${option.bed}–${option.wake}`} option={option} planner={planner} />
          ))}
          <Words as="small" tone="muted" style={{ fontStyle: 'italic' }}>
            {report.options.length
              ? report.note
              : either(
                  'This ride is over before a night’s sleep would help, so there is none to plan.',
                  'Vous arriverez avant qu’une nuit de sommeil soit utile : il n’y a rien à prévoir.',
                )}
          </Words>
        </>
      ) : (
        <Words tone="muted">
          {either(
            'Tries many bedtimes and lengths of sleep for your ride, and shows the best ones with your finish time and how sleepy you’d get.',
            'Essaie de nombreuses heures de coucher et durées de sommeil, et montre les meilleures : l’heure d’arrivée, et votre somnolence au pire moment.',
          )}
        </Words>
      )}
      <Button
        label={searchText(search)}
        variant="outline"
        icon="moon"
        disabled={search !== null}
        onPress={planner.searchSleep}
      />
    </Section>
  );
}

/**
 * The counter waits for a total above 0: with 3 of 40 done the label ends in 3/40, with a total of
 * 0 it shows no figures.
 */
function searchText(search: { done: number; total: number } | null): string {
  if (!search) return either('Try sleep plans', 'Essayer des plans de sommeil');
  const trying = either('Trying plans…', 'Essai des plans…');
  return search.total ? `${trying} ${search.done}/${search.total}` : trying;
}

/**
 * Signal for the baseline note. A new band needs an entry here and in bandTones, and a case in
 * bandText.
 */
const bandSignals = { fine: 'green', tired: 'amber', dangerous: 'red' } as const;
/**
 * Text tones for the option rows, which use plain words and not the signal note.
 */
const bandTones = { fine: 'text', tired: 'warning', dangerous: 'alert' } as const;

/**
 * The last branch takes whatever is neither fine nor tired, so a further band would read as too
 * sleepy until it gets its own case.
 */
const bandText = ({ band }: SleepOption): string =>
  band === 'fine'
    ? either('awake enough', 'assez éveillé')
    : band === 'tired'
      ? either('tired but OK', 'fatigué mais ça va')
      : either('too sleepy to ride safely', 'trop somnolent pour rouler sans danger');

/**
 * Describes the baseline, the ride without any sleep. The finish and the sleepiest moment go
 * through the same clock format.
 */
function withoutSleep(option: SleepOption): string {
  const [finish, low] = [option.finish, option.min_at].map((time) => fmtClockDay(time));
  // The plan itself only includes tiredness if the rider asks for it.
  const slowed = option.band === 'fine' ? '' : either(', slowed down by tiredness', ', fatigue comprise');
  // The remark on tiredness follows the finish time directly because it explains that time; it is
  // empty for the band fine.
  return either(
    `No sleep: finish ${finish}${slowed}. Your sleepiest moment is ${low} — ${bandText(option)}.`,
    `Sans dormir : arrivée ${finish}${slowed}. Pire moment : ${low}, ${bandText(option)}.`,
  );
}

/**
 * One option with its finish, its sleepiest moment and, where they apply, a missed closing time
 * and the first night's place. The button hands the whole option to the planner.
 */
function OptionRow({ option, planner }: { option: SleepOption; planner: Planner }) {
  const { bed, wake, hours, finish, min_at, band, nights, worst_margin_s: marginS } = option;
  // Names the row for screen readers as well as on screen. Hours become seconds for fmtDur, so 6.5
  // hours are passed as 23400.
  const name = `${bed}–${wake} (${fmtDur(hours * 3600)})`;
  // The warning needs a margin below 0: null and 0 show nothing, while -900 is turned round and
  // reads as missed by 900 seconds' worth of time. Only the first of several nights is described,
  // and an option without nights has no such line.
  return (
    <Row wrap={false} gap={12} role="group" aria-label={name}>
      <Stack gap={2} style={{ flex: 1 }}>
        <Words as="strong" tabular>
          {`${name} · ${either('finish', 'arrivée')} ${fmtClockDay(finish)}`}
        </Words>
        <Words as="small" tone={bandTones[band]}>
          {`${either('sleepiest', 'pire moment :')} ${fmtClockDay(min_at)}, ${bandText(option)}`}
        </Words>
        {marginS !== null && marginS < 0 && (
          <Words as="small" tone="alert">
            {either(`⚠ misses a closing time by ${fmtDur(-marginS)}`, `⚠ hors délai de ${fmtDur(-marginS)}`)}
          </Words>
        )}
        {nights[0] && (
          <Words as="small" tone="muted">
            {firstNight(nights[0])}
          </Words>
        )}
      </Stack>
      <Button
        label={either('Use', 'Choisir')}
        accessibilityLabel={either(`Use ${name}`, `Choisir ${name}`)}
        variant="outline"
        grow={false}
        onPress={() => planner.useSleep(option)}
      />
    </Row>
  );
}

/**
 * Tells what is known about a bed near the first night, in falling order of certainty.
 */
function firstNight({ km, no_bed, nearest_bed: bed }: SleepOption['nights'][number]): string {
  const where = either(`first night at km ${written(km)}`, `première nuit au km ${written(km)}`);
  // Tested first, because a search that found no bed is a different answer from not knowing.
  if (no_bed) return `${where}, ${either('no bed within 20 km', 'aucun hébergement à moins de 20 km')}`;
  // Neither a bed nor a firm no: the beds are unknown, and the text says so.
  if (!bed) return `${where}, ${either('beds unknown', 'hébergements inconnus')}`;
  // The offset can be negative, but the text gives a distance and no direction, so -3.2 and 3.2
  // read the same. A bed without a name is called simply a bed.
  const away = plainNumber(Math.abs(bed.offset_km), 1);
  return `${where}, ${bed.name ?? either('bed', 'hébergement')} ${either(`${away} km away`, `à ${away} km`)}`;
}
