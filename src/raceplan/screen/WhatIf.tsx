import { Button } from '../../app/kit/Button.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Slider } from '../../app/kit/Slider.tsx';
import { Stat } from '../../app/kit/Stat.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useColors } from '../../app/theme.tsx';
import { asTyped } from '../../base/figures.ts';
import { either, labelled } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { useStore } from '../../base/store.ts';
import { fmtDur } from '../engine/durationText.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import { fmtClockDay } from './planFigures.ts';
import type { PlannerProps } from './planner.ts';
import { SignalNote } from './signals.tsx';
import { isOverLimit } from './verdict.ts';
import { differenceOf, type Offsets } from './whatIf.ts';

/** A smaller change shows as "no change". */
const LEAST_S = 30;

/** Shows what another speed, more stops or more sleep would do to the plan, without changing it. */
export function WhatIf({ planner }: PlannerProps) {
  const shown = useStore(planner, ({ plan }) => plan?.timeline);
  const changed = useStore(planner, (state) => state.whatIf);
  if (!shown) return null;
  return (
    <Section title={either('What if…', 'Et si…')}>
      {sliders().map((slider) => (
        <OffsetRow key={slider.name} planner={planner} {...slider} />
      ))}
      {changed && <Outcome shown={shown} changed={changed} />}
    </Section>
  );
}

interface OffsetRowProps extends PlannerProps {
  name: keyof Offsets;
  label: string;
  unit: string;
  step: number;
  /** How far the slider goes. The buttons go further, but never below `least`. */
  most: number;
  least?: number;
}

const sliders = (): Omit<OffsetRowProps, 'planner'>[] => [
  { name: 'speedKmh', label: either('Speed', 'Vitesse'), unit: 'km/h', step: 1, most: 8 },
  { name: 'stopsMin', label: either('Stops', 'Pauses'), unit: 'min', step: 15, most: 240 },
  { name: 'sleepH', label: either('Sleep', 'Sommeil'), unit: 'h', step: 0.5, most: 10, least: 0 },
];

function OffsetRow({ planner, name, label, unit, step, most, least = -Infinity }: OffsetRowProps) {
  const offsets = useStore(planner, (state) => state.offsets);
  const value = offsets[name];
  const choose = (next: number) => planner.tryOut({ ...offsets, [name]: Math.max(least, next) });
  const text = `${value > 0 || least === 0 ? '+' : ''}${asTyped(value)} ${unit}`;
  const button = (sign: string, by: number, what: string) => (
    <Button
      label={sign}
      accessibilityLabel={labelled(label, what)}
      variant="text"
      grow={false}
      onPress={() => choose(value + by)}
    />
  );
  return (
    <Stack gap={0} role="group" aria-label={label}>
      <Row spread wrap={false}>
        <Words>{label}</Words>
        <Words as="strong" tabular live>
          {text}
        </Words>
      </Row>
      <Row wrap={false} gap={0} style={{ marginHorizontal: -12 }}>
        {button('−', -step, either('less', 'moins'))}
        <Slider
          accessibilityLabel={label}
          value={value}
          valueText={text}
          min={Math.max(least, -most)}
          max={most}
          step={step}
          onChange={choose}
        />
        {button('+', step, either('more', 'plus'))}
      </Row>
    </Stack>
  );
}

function Outcome({ shown, changed }: { shown: RideTimeline; changed: RideTimeline }) {
  const colors = useColors();
  const { finishS, marginS, missed } = differenceOf(shown, changed);
  return (
    <>
      <Row role="status">
        <Stat label={either('NEW FINISH', 'ARRIVÉE')} value={fmtClockDay(changed.finish_eta_dt)} />
        <Stat
          label={either('finish change', 'écart à l’arrivée')}
          value={changeText(finishS)}
          color={finishS > LEAST_S ? colors.error : colors.success}
        />
        <Stat
          label={either('margin change', 'écart de marge')}
          value={changeText(marginS)}
          color={isOverLimit(changed) ? colors.error : undefined}
        />
      </Row>
      {missed > 0 && (
        <SignalNote signal="red">
          {either('⚠ You would then be too late at ', '⚠ Vous seriez alors hors délai à ')}
          {`${counted(missed, 'control', 'contrôle')}.`}
        </SignalNote>
      )}
    </>
  );
}

function changeText(seconds: number | null): string {
  if (seconds === null) return '—';
  if (Math.abs(seconds) < LEAST_S) return either('no change', 'inchangé');
  return `${seconds > 0 ? '+' : '−'}${fmtDur(Math.abs(seconds))}`;
}
