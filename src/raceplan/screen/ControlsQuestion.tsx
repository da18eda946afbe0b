/*
 * Lets the rider add, import, edit and remove the controls of a ride. The list lives in the
 * planner's answers, not in this component: an edit in a row goes through one shared callback,
 * which hands the planner a new list, and the store then brings the changed answers back to the
 * screen. Rows have no identity of their own, so key, doubt and edits all go by the position in
 * the list. Only the open roadbook dialog is local state.
 */
import { memo, useCallback, useMemo, useState } from 'react';
import { useWindowDimensions } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either, labelled } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { controlName, emptyControl } from './answers.ts';
import { doubtsIn, otherStart } from './controlDoubts.ts';
import { PlannerStatus } from './PlannerStatus.tsx';
import type { PlannerProps } from './planner.ts';
import { RoadbookDialog } from './RoadbookDialog.tsx';

type Control = RacePlanUi['controls'][number];
/**
 * An object is merged over the control at that position; null removes it, and the controls after
 * it move up by one.
 */
type ChangeControl = (at: number, change: Partial<Control> | null) => void;

/**
 * From this window width on, name, figures and the delete button share one line.
 */
const WIDE = 640;
/** In a narrower window, distances have no unit, so that the times have room. */
const ROOMY = 380;
/**
 * Least width of each of the two time fields.
 */
const CLOCK_WIDTH = 106;

export function ControlsQuestion({ planner }: PlannerProps) {
  const answers = useStore(planner, (state) => state.answers);
  const plan = useStore(planner, (state) => state.plan);
  // The doubts line up with the controls by position and are worked out again only when the
  // answers or the plan change.
  const doubts = useMemo(() => doubtsIn({ answers, plan }), [answers, plan]);
  const { controls } = answers;
  const start = otherStart(answers);
  const [isRoadbookOpen, setIsRoadbookOpen] = useState(false);
  const { width } = useWindowDimensions();
  // Stays the same function for as long as the planner does, so the memoized rows can skip a
  // render. Only the edited row gets a new object; the others keep theirs.
  const change: ChangeControl = useCallback(
    (at, changes) => {
      // Read from the store at the time of the call. Using the rendered list instead would make it
      // a dependency, and each keystroke would then renew the callback and redraw all rows.
      const rows = planner.get().answers.controls;
      planner.answer({
        controls: changes
          ? rows.map((row, i) => (i === at ? { ...row, ...changes } : row))
          : rows.filter((_, i) => i !== at),
      });
    },
    [planner],
  );
  return (
    <Stack gap={14}>
      <Words tone="muted">
        {either(
          'The controls on your brevet card. Import the roadbook, or skip this step to get only a finish time.',
          'Les contrôles de votre carte de brevet. Importez le roadbook, ou passez cette étape pour n’avoir que l’heure d’arrivée.',
        )}
      </Words>
      <Row>
        <Button
          label={either('Import roadbook', 'Importer le roadbook')}
          variant="outline"
          icon="list"
          onPress={() => setIsRoadbookOpen(true)}
        />
        <Button
          label={either('+ Add', '+ Ajouter')}
          variant="outline"
          onPress={() => planner.answer({ controls: [...controls, emptyControl] })}
        />
      </Row>
      {/* Below a long table, nobody would see the result of the import. */}
      <PlannerStatus planner={planner} />
      {controls.length > 0 && (
        <Words as="small" tone="muted">
          {either(
            'A limit is a time of day, like 18:00. After more than a day, you can type the hours since the start instead, like 60:00.',
            'Une limite est une heure de la journée, comme 18:00. Au-delà d’un jour, vous pouvez saisir à la place les heures depuis le départ, comme 60:00.',
          )}
        </Words>
      )}
      {!!start && <Words tone="warning">{`⚠ ${start}`}</Words>}
      {controls.map((control, at) => (
        <ControlRow
          key={at}
          control={control}
          doubt={doubts[at]?.text ?? null}
          at={at}
          isWide={width >= WIDE}
          isRoomy={width >= ROOMY}
          onChange={change}
        />
      ))}
      {isRoadbookOpen && <RoadbookDialog planner={planner} onClose={() => setIsRoadbookOpen(false)} />}
    </Stack>
  );
}

interface ControlRowProps {
  control: Control;
  /**
   * Null when there is nothing to warn about. A plain text rather than an object, so that memo can
   * compare it by value.
   */
  doubt: string | null;
  /**
   * Counts from 0; the spoken field name uses at + 1.
   */
  at: number;
  isWide: boolean;
  isRoomy: boolean;
  onChange: ChangeControl;
}

/** On a phone, the name is above the figures. */
const ControlRow = memo(({ control, doubt, at, isWide, isRoomy, onChange }: ControlRowProps) => {
  const name = controlName(control, at);
  // The unit shows only once the field has content, since the placeholder fills an empty one.
  // Typing a limit also empties limitsFrom: "18:00" in the closing field sends { hours: '18:00',
  // limitsFrom: '' }. Typing a distance sends only km, because spreading false adds nothing.
  const field = (key: 'km' | 'opens' | 'hours', placeholder: string, what: string) => (
    <FieldRow
      placeholder={placeholder}
      accessibilityLabel={labelled(name, what)}
      unit={control[key] && (isRoomy || key !== 'km') ? what : undefined}
      inputMode={key === 'km' ? 'decimal' : 'text'}
      value={control[key]}
      onChangeText={(text) => onChange(at, { [key]: text, ...(key !== 'km' && { limitsFrom: '' }) })}
    />
  );
  const label = (
    <Stack style={{ flexGrow: 1, flexShrink: 1, flexBasis: 160 }}>
      <FieldRow
        placeholder={controlName(emptyControl, at)}
        accessibilityLabel={either(`Name of control ${at + 1}`, `Nom du contrôle ${at + 1}`)}
        value={control.label}
        onChangeText={(text) => onChange(at, { label: text })}
      />
    </Stack>
  );
  // Each width is both the starting size and the minimum, and spare room is shared out. In a
  // window that isn't roomy, 70 + 106 + 106 and two gaps of 6 need 294 to fit on one line.
  const figures = (
    [
      [isRoomy ? 90 : 70, field('km', 'km', 'km')],
      [CLOCK_WIDTH, field('opens', either('opens', 'ouvre'), either('opens', 'ouvre'))],
      [CLOCK_WIDTH, field('hours', either('by HH:MM', 'limite'), either('closes', 'ferme'))],
    ] as const
  ).map(([minWidth, content], i) => (
    <Stack key={i} style={{ flexGrow: 1, flexShrink: 1, flexBasis: minWidth, minWidth }}>
      {content}
    </Stack>
  ));
  // Sends null instead of a change, which takes the row out of the list.
  const remove = (
    <IconButton
      icon="delete"
      label={either(`Remove ${name}`, `Retirer ${name}`)}
      onPress={() => onChange(at, null)}
    />
  );
  // Both layouts use the same three pieces. In the narrow one, the delete button stays beside the
  // name and the figures get a line of their own.
  return (
    <Stack gap={6} role="group" aria-label={name}>
      {isWide ? (
        <Row wrap={false}>
          {label}
          {figures}
          {remove}
        </Row>
      ) : (
        <>
          <Row wrap={false}>
            {label}
            {remove}
          </Row>
          <Row gap={6}>{figures}</Row>
        </>
      )}
      {doubt && <Words tone="warning">{`⚠ ${doubt}`}</Words>}
    </Stack>
  );
});
