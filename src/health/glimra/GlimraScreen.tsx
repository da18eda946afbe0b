/*
 * Puts together the page on which meals, drinks and fasts are logged and added up. The screen
 * makes one diary and passes it to the parts that log, undo or remove something. Each change of
 * the diary's log leads to a new summary, from which the tiles and charts are drawn, so no figure
 * is kept separately. A tap on a tile either logs at once or opens one of the three sheets, whose
 * results go to the same diary.
 */
import { useEffect, useMemo, useState } from 'react';
import { LoadingFace } from '../../app/kit/faces.tsx';
import { Cards, Row } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useColors } from '../../app/theme.tsx';
import { useToday } from '../../app/useToday.ts';
import { localDate } from '../../base/calendarDays.ts';
import { endOfDay } from '../../base/dates.ts';
import { hoursAndMinutes, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { countedWords } from '../../base/plurals.ts';
import { useStore } from '../../base/store.ts';
import { seriesOf } from '../charts/metricPlot.ts';
import { DrinkSheet, ESPRESSO, WaterSheet } from './AddSheets.tsx';
import { FastTile } from './FastTile.tsx';
import { GlimraBars } from './GlimraBars.tsx';
import { GlimraMealModal } from './GlimraMealModal.tsx';
import { createGlimraDiary } from './glimraDiary.ts';
import { type GlimraSummary, glimraSummary } from './glimraSummary.ts';
import type { StoreState } from './glimraSync.ts';
import { LoggedItems } from './LoggedItems.tsx';
import { LogLine } from './LogLine.tsx';
import { Tile } from './Tile.tsx';

/** Logs each meal, drink or fast with a tap, and shows what they add up to. */
export function GlimraScreen() {
  // Made once for each mounted screen. The parts that get it must share this one, or an undo would
  // look at a different log.
  const [diary] = useState(createGlimraDiary);
  // This `log` is the logged data; `diary.log` is the method that adds to it.
  const { log, isOpen, refreshing, store } = useStore(diary);
  const day = useToday();
  // A single value, so two sheets can't be open together.
  const [sheet, setSheet] = useState<'meal' | 'drink' | 'water' | null>(null);
  // The end of the day is the same from morning to night, so the summary is worked out again only
  // when the log or the day changes, not as time passes.
  const summary = useMemo(() => glimraSummary(log, endOfDay(day)), [log, day]);
  const { today, streakDays, averageFastHours } = summary;
  const close = () => setSheet(null);
  // The braces keep the effect from returning what `load` returns, which React would take for a
  // cleanup function.
  useEffect(() => {
    diary.load();
  }, [diary]);

  // This has to come after all the hooks: React needs the same hooks in the same order at each
  // render, also while the diary is still opening.
  if (!isOpen) return <LoadingFace />;
  // The drink and water sheets are mounted only while they are open, so they start afresh each
  // time. The meal modal stays mounted and is told whether it is visible, so its search lives on
  // between openings. Its meals are logged with `breaksFast`, which is what its warning about a
  // running fast announces. The average is multiplied by 3600 because `hoursAndMinutes` takes
  // seconds.
  return (
    <>
      <Page isWide refreshing={refreshing} onRefresh={diary.load}>
        <LogLine diary={diary} />
        <Row gap={10} style={{ alignItems: 'stretch' }}>
          <FastTile today={today} diary={diary} />
          <Tile
            figure={written(today.kcal)}
            label={either('kcal eaten', 'kcal ingérées')}
            hint={either('tap: a meal', 'toucher : un repas')}
            onPress={() => setSheet('meal')}
          />
          <Tile
            figure={String(today.coffees)}
            label={countedWords(today.coffees, 'coffee', 'café')}
            hint={either('tap: an espresso', 'toucher : un espresso')}
            onPress={() => diary.log({ type: 'drink', ...ESPRESSO })}
            more={{ label: either('Other drinks', 'Autres boissons'), onPress: () => setSheet('drink') }}
          />
          <Tile
            figure={`${written(today.waterMl / 1000, litreDecimals(today))} L`}
            label={either('water', 'eau')}
            hint={either('tap: 250 ml', 'toucher : 250 ml')}
            onPress={() => diary.log({ type: 'water', volumeMl: 250 })}
            more={{ label: either('Other amounts', 'Autres quantités'), onPress: () => setSheet('water') }}
          />
          <Tile
            figure={String(streakDays)}
            label={countedWords(streakDays, 'day in a row|days in a row', 'jour de suite|jours de suite')}
          />
          <Tile
            figure={hoursAndMinutes(averageFastHours * 3600)}
            label={either('average fast, 14 days', 'jeûne moyen, 14 jours')}
          />
        </Row>
        <Charts summary={summary} />
        <LoggedItems diary={diary} today={day} />
        <Words as="small" tone="muted" align="center">
          {store && STORE_TEXTS[store]}
        </Words>
      </Page>
      {sheet === 'drink' && <DrinkSheet onClose={close} onLog={diary.log} />}
      {sheet === 'water' && <WaterSheet onClose={close} onLog={diary.log} />}
      <GlimraMealModal
        visible={sheet === 'meal'}
        fasting={today.fastActive}
        onClose={close}
        onLog={(meal) => diary.log({ type: 'meal', ...meal, breaksFast: true })}
      />
    </>
  );
}

/**
 * The texts are chosen once, when the module loads. The record type makes the compiler ask for a
 * text for each state of the store. While the state is still unset, the page shows none of them.
 */
const STORE_TEXTS: Record<StoreState, string> = {
  none: either(
    'Saved on this device. To share it with your other devices, set up your own store in Settings → Glimra.',
    'Enregistré sur cet appareil. Pour partager ces données avec vos autres appareils, indiquez votre propre stockage dans Paramètres → Glimra.',
  ),
  lost: either(
    'Your Glimra store can’t be reached. Until it can, what you log stays on this device.',
    'Votre stockage Glimra est injoignable : ce que vous notez reste sur cet appareil en attendant.',
  ),
  refused: either(
    'Your Glimra store doesn’t accept what you log, so everything stays on this device. Check the address and the token in Settings → Glimra.',
    'Votre stockage Glimra n’accepte pas ce que vous notez : tout reste sur cet appareil. Vérifiez l’adresse et le jeton dans Paramètres → Glimra.',
  ),
  shared: either(
    'What you log is shared with your other devices through your Glimra store.',
    'Ce que vous notez est partagé avec vos autres appareils par votre stockage Glimra.',
  ),
};

/** A glass is a quarter of a litre, which takes two decimals. */
const litreDecimals = ({ waterMl }: GlimraSummary['today']): number => (waterMl % 100 ? 2 : 1);

/**
 * A fast's bar carries the local date of its end: one from Monday at 20:00 to Tuesday at 12:00 is
 * 16 hours on Tuesday. The fasting goal is the one that the tile's ring uses. Calories and coffee
 * have no goal, so no line is drawn there. The decimals of the water chart follow today's amount,
 * as on the tile: 250 ml is no multiple of 100 and takes two, while 500 ml takes one.
 */
function Charts({ summary: { today, days, fasts } }: { summary: GlimraSummary }) {
  const colors = useColors();
  return (
    <Cards>
      <GlimraBars
        label={either('Fasting hours', 'Heures de jeûne')}
        unit=" h"
        decimals={1}
        goal={today.fastGoalHours}
        barColor={colors.warning}
        series={fasts.map(({ end, hours }) => ({ date: localDate(end), value: hours }))}
      />
      <GlimraBars
        label={either('Calories eaten', 'Calories ingérées')}
        unit=" kcal"
        barColor={colors.success}
        series={seriesOf(days, 'kcal')}
      />
      <GlimraBars
        label={either('Coffee (cups)', 'Café (tasses)')}
        barColor={colors.hard}
        series={seriesOf(days, 'coffee')}
      />
      <GlimraBars
        label={either('Water (litres)', 'Eau (litres)')}
        unit=" L"
        decimals={litreDecimals(today)}
        goal={2.5}
        barColor={colors.accent}
        series={seriesOf(days, 'waterL')}
      />
    </Cards>
  );
}
