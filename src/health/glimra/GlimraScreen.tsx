import { useEffect, useMemo, useState } from 'react';
import { LoadingFace } from '../../app/kit/faces.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useColors } from '../../app/theme.tsx';
import { useToday } from '../../app/useToday.ts';
import { localDate } from '../../base/calendarDays.ts';
import { endOfDay } from '../../base/dates.ts';
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { DrinkSheet, ESPRESSO, WaterSheet } from './AddSheets.tsx';
import { FastTile } from './FastTile.tsx';
import { GlimraBars } from './GlimraBars.tsx';
import { GlimraMealModal } from './GlimraMealModal.tsx';
import { createGlimraDiary } from './glimraDiary.ts';
import { type GlimraSummary, glimraSummary } from './glimraSummary.ts';
import type { StoreState } from './glimraSync.ts';
import { LogLine } from './LogLine.tsx';
import { Tile } from './Tile.tsx';

/** A tap for each thing that is eaten, drunk or fasted through, and what has come together. */
export function GlimraScreen() {
  const [diary] = useState(createGlimraDiary);
  const { log, isOpen, refreshing, store } = useStore(diary);
  const day = useToday();
  const [sheet, setSheet] = useState<'meal' | 'drink' | 'water' | null>(null);
  const summary = useMemo(() => glimraSummary(log, endOfDay(day)), [log, day]);
  const { today, streakDays, averageFastHours } = summary;
  const close = () => setSheet(null);
  useEffect(() => {
    diary.load();
  }, [diary]);

  if (!isOpen) return <LoadingFace />;
  return (
    <>
      <Page width={960} refreshing={refreshing} onRefresh={diary.load}>
        <LogLine diary={diary} />
        <Row gap={10} style={{ alignItems: 'stretch' }}>
          <FastTile today={today} diary={diary} />
          <Tile
            figure={written(today.kcal)}
            label={either('kcal in', 'kcal ingérées')}
            hint={either('tap + meal', 'toucher + repas')}
            onPress={() => setSheet('meal')}
          />
          <Tile
            figure={String(today.coffees)}
            label={either('coffees', 'cafés')}
            hint={either('tap +', 'toucher +')}
            onPress={() => diary.log({ type: 'drink', ...ESPRESSO })}
            more={{ label: either('Other drinks', 'Autres boissons'), onPress: () => setSheet('drink') }}
          />
          <Tile
            figure={`${written(today.waterMl / 1000, 1)} L`}
            label={either('water', 'eau')}
            hint={either('tap +250', 'toucher +250')}
            onPress={() => diary.log({ type: 'water', volumeMl: 250 })}
            more={{ label: either('Other amounts', 'Autres quantités'), onPress: () => setSheet('water') }}
          />
          <Tile figure={String(streakDays)} label={either('day streak', 'jours de suite')} />
          <Tile
            figure={`${written(averageFastHours, 1)} h`}
            label={either('avg fast 14d', 'jeûne moyen 14 j')}
          />
        </Row>
        <Charts summary={summary} />
        <Words as="small" tone="muted" align="center">
          {STORE_TEXTS[store]}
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

const STORE_TEXTS: Record<StoreState, string> = {
  none: either(
    'Kept on this phone. With a Glimra store of your own, your other devices share it: see Settings → Glimra.',
    'Conservé sur ce téléphone. Avec votre propre stockage Glimra, vos autres appareils le partagent : voir Paramètres → Glimra.',
  ),
  lost: either(
    'Your Glimra store could not be reached: logged on this phone only.',
    'Votre stockage Glimra est injoignable : noté sur ce téléphone seulement.',
  ),
  shared: either(
    'Logged here and synced with the Glimra store on your other devices.',
    'Noté ici et synchronisé avec le stockage Glimra de vos autres appareils.',
  ),
};

function Charts({ summary: { today, days, fasts } }: { summary: GlimraSummary }) {
  const colors = useColors();
  const daily = (value: 'kcal' | 'coffee' | 'waterL') =>
    days.map((day) => ({ date: day.date, value: day[value] }));
  return (
    <Row gap={12} style={{ alignItems: 'stretch' }}>
      <GlimraBars
        label={either('Fasting hours', 'Heures de jeûne')}
        unit=" h"
        decimals={1}
        goal={today.fastGoalHours}
        barColor={colors.warning}
        series={fasts.map(({ end, hours }) => ({ date: localDate(end), value: hours }))}
      />
      <GlimraBars
        label={either('Calories in', 'Calories ingérées')}
        unit=" kcal"
        barColor={colors.success}
        series={daily('kcal')}
      />
      <GlimraBars
        label={either('Coffee (cups/day)', 'Café (tasses par jour)')}
        barColor={colors.hard}
        series={daily('coffee')}
      />
      <GlimraBars
        label={either('Water (litres)', 'Eau (litres)')}
        unit=" L"
        decimals={1}
        goal={2.5}
        barColor={colors.accent}
        series={daily('waterL')}
      />
    </Row>
  );
}
