/*
 * Edits the list of planned stops and shows how much of the rest time they leave. The list lives
 * in the planner's answers as raw field texts; each change builds a new list and hands it back.
 * Typing only stores the text, and leaving a changed number field triggers the computing. Stops
 * that are incomplete or lie beyond the route stay editable but are named in a warning and take
 * nothing from the remaining time.
 */
import { useRef } from 'react';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { wholeNumber } from '../../base/figures.ts';
import { either, labelled } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { fmtDur } from '../engine/durationText.ts';
import { secondsOf } from '../engine/timelineOptions.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { hoursIn, plannedStop, plannedStops } from './answers.ts';
import type { PlannerProps } from './planner.ts';
import { SignalNote } from './signals.tsx';
import { unnamedStop } from './timetable.ts';

type PlannedStop = RacePlanUi['plannedStops'][number];

/** Meals and other stops, each with its own place and duration. */
export function PlannedStops({ planner }: PlannerProps) {
  const answers = useStore(planner, (state) => state.answers);
  // The 0 covers the time without a plan; PlanView mounts this card only when there is one.
  const km = useStore(planner, ({ plan }) => plan?.timeline.distance_km ?? 0);
  const stops = answers.plannedStops;
  /** What the focused field contained before it was edited. */
  const before = useRef('');
  // Copies the list with one stop changed and leaves the stored one untouched. Stops have no
  // identifier, so the position says which one is meant.
  const edited = (at: number, changes: Partial<PlannedStop>) =>
    stops.map((stop, i) => (i === at ? { ...stop, ...changes } : stop));
  // A stop that plannedStop cannot use falls back to Infinity, which no distance reaches, so one
  // test covers both cases. On a 200 km route a stop at km 250 is left out, and so is one without
  // a usable place or duration.
  const isCounted = (stop: PlannedStop) => (plannedStop(stop)?.km ?? Infinity) <= km;
  const uncounted = stops.filter((stop) => !isCounted(stop));
  return (
    <Section>
      <Row spread gap={0}>
        <Words as="heading" level={2}>
          {either('Planned stops', 'Pauses prévues')}
        </Words>
        <Row gap={0}>
          <TextLink label={either('Suggest', 'Proposer')} onPress={planner.suggestStops} />
          <TextLink
            label={either('+ Add', '+ Ajouter')}
            onPress={() =>
              planner.changeStops([
                ...stops,
                { label: unnamedStop(), km: String(wholeNumber(km / 2)), min: '20' },
              ])
            }
          />
        </Row>
      </Row>
      {stops.map((stop, at) => {
        // Builds the km or the min field of this stop. The key serves as property name, unit and
        // placeholder alike, so it must match the field names of a stop.
        const figure = (key: 'km' | 'min') => (
          <Stack style={{ width: 92 }}>
            <FieldRow
              accessibilityLabel={labelled(stop.label, key)}
              placeholder={key}
              unit={key}
              inputMode="decimal"
              value={stop[key]}
              onChangeText={(text) => planner.answer({ plannedStops: edited(at, { [key]: text }) })}
              onFocus={() => {
                // All number fields share this one ref, so it relies on the blur of one field
                // coming before the focus of the next. With 40 on focus, typing 45 and going back
                // to 40 computes nothing.
                before.current = stop[key];
              }}
              onBlur={() => stop[key] !== before.current && planner.compute()}
            />
          </Stack>
        );
        // The position is the key on purpose: a key made from the name would change with each
        // letter typed, mount the row anew and lose the focus. Changing the name stores it without
        // computing.
        return (
          <Row key={at} gap={6} role="group" aria-label={stop.label}>
            <Stack style={{ flexGrow: 1, flexShrink: 1, flexBasis: 100 }}>
              <FieldRow
                placeholder={either('Stop name', 'Nom de la pause')}
                value={stop.label}
                onChangeText={(label) => planner.answer({ plannedStops: edited(at, { label }) })}
              />
            </Stack>
            <Row wrap={false} gap={6}>
              {figure('km')}
              {figure('min')}
              <IconButton
                icon="delete"
                label={either(`Remove ${stop.label}`, `Retirer ${stop.label}`)}
                onPress={() => planner.changeStops(stops.filter((_, i) => i !== at))}
              />
            </Row>
          </Row>
        );
      })}
      {uncounted.length > 0 && (
        <SignalNote signal="amber">
          {either(
            '⚠ Left out, because the place on the route or the duration is missing: ',
            '⚠ Non pris en compte, faute de lieu sur l’itinéraire ou de durée : ',
          ) + uncounted.map(({ label }) => label || unnamedStop()).join(', ')}
        </SignalNote>
      )}
      <Words tone="muted">{leftText(answers.stopTotal, stops.filter(isCounted))}</Words>
    </Section>
  );
}

/**
 * Expects only the stops that count, since their whole duration is taken off the total.
 */
function leftText(stopTotal: string, planned: readonly PlannedStop[]): string {
  // Null means there is no usable total, so the rider is asked for one. Otherwise the sum is done
  // in whole minutes: 2 hours less stops of 40 and 20 minutes leaves 60, passed on as 3600
  // seconds. Stops longer than the total, such as 90 minutes out of 1 hour, give 0 and not a
  // negative time.
  const hours = hoursIn(stopTotal);
  if (hours === null) {
    return either(
      'Set your food & rest time to split it into planned stops + short stops.',
      'Indiquez votre temps de repas et de pause pour le partager entre pauses prévues et courtes pauses.',
    );
  }
  // The tiny extra amount keeps 1.1 h from losing a minute.
  const left = fmtDur(
    Math.max(0, Math.floor(hours * 60 - secondsOf(plannedStops(planned)) / 60 + 0.000001)) * 60,
  );
  return either(
    `⏱ Left for short stops: ${left}, spread through the ride.`,
    `⏱ Reste pour les courtes pauses : ${left}, réparties sur l’itinéraire.`,
  );
}
