/*
 * Lays out the page of a computed plan: a toolbar, the status line, the cards and the saved
 * scenarios. The toolbar, status and scenarios are mounted even without a plan, while the cards
 * wait for one. The cards share nothing directly; they all get the same planner and read its store
 * themselves. The window's width decides between two columns and a single one, with a different
 * order of cards.
 */
import { type ComponentType, useState } from 'react';
import { useWindowDimensions } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { useGrown } from '../../app/kit/useGrown.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { ControlList } from './ControlList.tsx';
import { CriticalPoints } from './CriticalPoints.tsx';
import { Headline } from './Headline.tsx';
import { DaysAndNights, SleepPlan } from './Nights.tsx';
import { PlannedStops } from './PlannedStops.tsx';
import { PlannerStatus } from './PlannerStatus.tsx';
import { PlanWeather } from './PlanWeather.tsx';
import type { PlannerProps } from './planner.ts';
import { Resupply } from './Resupply.tsx';
import { SaveScenarioDialog, Scenarios } from './Scenarios.tsx';
import { SleepOptions } from './SleepOptions.tsx';
import { WhatIf } from './WhatIf.tsx';

/** Two columns from this width on. */
const WIDE = 900;

/**
 * The run of cards common to both layouts: after WhatIf in the right column, or between
 * ControlList and CriticalPoints in the single one. A card added here appears in both.
 */
const ON_THE_WAY = [PlannedStops, PlanWeather, SleepPlan, DaysAndNights, SleepOptions, Resupply];

/** `onPlan` is called when another plan opens, so that the page can show its top. */
export function PlanView({ planner, onPlan }: PlannerProps & { onPlan(): void }) {
  const hasPlan = useStore(planner, ({ plan }) => plan !== null);
  // The limit goes through useGrown first, so the width is compared with its result and not with
  // the bare 900.
  const isWide = useWindowDimensions().width >= useGrown(WIDE);
  // The position can serve as key because a layout's cards are fixed and never reordered.
  const show = (...cards: ComponentType<PlannerProps>[]) =>
    cards.map((Card, at) => <Card key={at} planner={planner} />);
  // The columns share the width 3 to 2. Crossing the limit swaps one tree for another, so the
  // cards mount anew and lose any state of their own; what must survive belongs in the planner.
  return (
    <>
      <Toolbar planner={planner} />
      <PlannerStatus planner={planner} />
      {!hasPlan ? null : isWide ? (
        <Row wrap={false} gap={12} style={{ alignItems: 'flex-start' }}>
          <Stack gap={12} style={{ flex: 3 }}>
            {show(Headline, ControlList, CriticalPoints)}
          </Stack>
          <Stack gap={12} style={{ flex: 2 }}>
            {show(WhatIf, ...ON_THE_WAY)}
          </Stack>
        </Row>
      ) : (
        show(Headline, ControlList, ...ON_THE_WAY, CriticalPoints, WhatIf)
      )}
      <Scenarios planner={planner} onPlan={onPlan} />
    </>
  );
}

/**
 * Editing and recomputing are offered at all times, though recomputing is disabled while the
 * planner is busy. Exporting and saving need a plan.
 */
function Toolbar({ planner }: PlannerProps) {
  const hasPlan = useStore(planner, ({ plan }) => plan !== null);
  const isBusy = useStore(planner, (state) => state.isBusy);
  // The dialog is mounted only while this is true, so each opening works out a fresh proposed
  // name.
  const [isSaving, setIsSaving] = useState(false);
  return (
    <Row spread>
      <Row spread style={{ flexGrow: 1, flexShrink: 1, marginHorizontal: -8 }}>
        <TextLink label={either('◂ Edit answers', '◂ Modifier les réponses')} onPress={planner.editAnswers} />
        <TextLink
          label={isBusy ? either('Computing…', 'Calcul…') : either('Recompute', 'Recalculer')}
          disabled={isBusy}
          onPress={planner.compute}
        />
      </Row>
      {hasPlan && (
        <Row style={{ flexGrow: 1, flexShrink: 1 }}>
          <Button
            label={either('Export roadbook', 'Exporter')}
            variant="outline"
            icon="upload"
            onPress={planner.shareRoadbook}
          />
          <Button
            label={either('Save scenario', 'Enregistrer')}
            variant="outline"
            icon="backup"
            onPress={() => setIsSaving(true)}
          />
        </Row>
      )}
      {isSaving && <SaveScenarioDialog planner={planner} onClose={() => setIsSaving(false)} />}
    </Row>
  );
}
