/*
 * Shows what is known about supplies along the route, from two independent sources. The summary
 * comes from the places loaded with the route, the refill lines from the computed plan. Either can
 * be missing, so refill lines may well stand below the tip about loading places.
 */
import { Stack } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { PlannerProps } from './planner.ts';

/** Water, food and beds along the way, and which are open when the rider passes. */
export function Resupply({ planner }: PlannerProps) {
  // Undefined without places; an empty summary is treated the same way and brings up the tip.
  const summary = useStore(planner, ({ places }) => places?.summary);
  const refills = useStore(planner, ({ plan }) => plan?.refills);
  // The lines serve as their own keys, so within one list no two may be identical.
  return (
    <Section title={either('Resupply', 'Ravitaillement')}>
      {summary?.length ? (
        <Stack gap={4}>
          {summary.map((line) => (
            <Words key={line}>{line}</Words>
          ))}
        </Stack>
      ) : (
        <Words tone="muted">
          {either(
            "Tip: load your route's PitStopper export (step 1) to see water, food & services here and in the critical points.",
            'Astuce : chargez l’export PitStopper de votre itinéraire (étape 1) pour voir ici et dans les points critiques l’eau, la nourriture et les services.',
          )}
        </Words>
      )}
      {refills?.lines.map((line) => (
        <Words key={line}>{line}</Words>
      ))}
      {refills && (
        <Words as="small" tone="muted" style={{ fontStyle: 'italic' }}>
          {refills.note}
        </Words>
      )}
    </Section>
  );
}
