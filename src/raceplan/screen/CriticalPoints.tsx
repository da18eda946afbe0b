/*
 * Lists the alerts of the current plan, each with its distance and a tone for its severity. A
 * switch, on at first, hides those that are merely informative. A plan without alerts gets no
 * section at all, but if the switch hides all of them, the section stays with a short message, so
 * the rider can still turn the switch off.
 */
import { useDeferredValue, useState } from 'react';
import { Row } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { SwitchLine } from '../../app/kit/SwitchLine.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { kmText } from './planFigures.ts';
import type { PlannerProps } from './planner.ts';

/**
 * Needs an entry for each severity, since every row shown looks up its tone here.
 */
const tones = { critical: 'alert', warn: 'warning', info: 'muted' } as const;

/** Tight controls, climbs, dark arrivals and dry stretches; the worst first. */
export function CriticalPoints({ planner }: PlannerProps) {
  const alerts = useDeferredValue(useStore(planner, ({ plan }) => plan?.alerts?.alerts));
  const [isShort, setIsShort] = useState(true);
  if (!alerts?.length) return null;
  // Filtering keeps the order of the alerts, so they have to arrive already sorted.
  const shown = alerts.filter(({ severity }) => !isShort || severity !== 'info');
  return (
    <Section title={either('Critical points', 'Points critiques')}>
      <SwitchLine
        label={either('Only warnings', 'Seulement les alertes')}
        a11yLabel={either('Critical points — only warnings', 'Points critiques : seulement les alertes')}
        value={isShort}
        onValueChange={setIsShort}
      />
      {!shown.length && (
        <Words tone="muted">{either('No warning on this ride.', 'Aucune alerte sur cet itinéraire.')}</Words>
      )}
      {shown.map(({ km, severity, text }) => (
        <Row key={`${km} ${text}`} wrap={false} gap={12} style={{ alignItems: 'baseline' }}>
          <Words tone="muted" tabular style={{ width: 58 }}>
            {kmText(km)}
          </Words>
          <Words tone={tones[severity]} style={{ flex: 1 }}>
            {text}
          </Words>
        </Row>
      ))}
    </Section>
  );
}
