import { memo, useCallback, useState } from 'react';
import { useWindowDimensions } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { emptyControl } from './answers.ts';
import { PlannerStatus } from './PlannerStatus.tsx';
import type { Planner } from './planner.ts';
import { RoadbookDialog } from './RoadbookDialog.tsx';

type Control = RacePlanUi['controls'][number];
type ChangeControl = (at: number, change: Partial<Control> | null) => void;

const WIDE = 640;

export function ControlsQuestion({ planner }: { planner: Planner }) {
  const controls = useStore(planner, ({ answers }) => answers.controls);
  const [isRoadbookOpen, setIsRoadbookOpen] = useState(false);
  const isWide = useWindowDimensions().width >= WIDE;
  const change: ChangeControl = useCallback(
    (at, changes) => {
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
          'From your brevet card — import the roadbook, or skip and just get a finish time.',
          "D'après votre carte de route : importez le roadbook, ou passez pour n'avoir que l'heure d'arrivée.",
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
      {/* Below a long table, nobody would see what became of the roadbook. */}
      <PlannerStatus planner={planner} />
      {controls.map((control, at) => (
        <ControlRow key={at} control={control} at={at} isWide={isWide} onChange={change} />
      ))}
      {isRoadbookOpen && <RoadbookDialog planner={planner} onClose={() => setIsRoadbookOpen(false)} />}
    </Stack>
  );
}

interface ControlRowProps {
  control: Control;
  at: number;
  isWide: boolean;
  onChange: ChangeControl;
}

/** On a phone its name stands over its figures. */
const ControlRow = memo(({ control, at, isWide, onChange }: ControlRowProps) => {
  const usualName = either(`Control ${at + 1}`, `Contrôle ${at + 1}`);
  const name = control.label || usualName;
  const field = (key: keyof Control, placeholder: string, what: string) => (
    <FieldRow
      placeholder={placeholder}
      accessibilityLabel={`${name}: ${what}`}
      unit={control[key] && what}
      inputMode={key === 'km' ? 'decimal' : 'text'}
      value={control[key]}
      onChangeText={(text) => onChange(at, { [key]: text })}
    />
  );
  const label = (
    <Stack style={{ flexGrow: 1, flexShrink: 1, flexBasis: 160 }}>
      <FieldRow
        placeholder={usualName}
        accessibilityLabel={either(`Name of checkpoint ${at + 1}`, `Nom du contrôle ${at + 1}`)}
        value={control.label}
        onChangeText={(text) => onChange(at, { label: text })}
      />
    </Stack>
  );
  const figures = [
    field('km', 'km', 'km'),
    field('opens', either('opens', 'ouvre'), either('opens', 'ouvre')),
    field('hours', either('by HH:MM', 'avant HH:MM'), either('closes', 'ferme')),
  ].map((content, i) => (
    <Stack key={i} style={{ flexGrow: 1, flexShrink: 1, flexBasis: 90, minWidth: 0 }}>
      {content}
    </Stack>
  ));
  const remove = (
    <IconButton
      icon="delete"
      label={either(`Remove ${name}`, `Retirer ${name}`)}
      onPress={() => onChange(at, null)}
    />
  );
  return isWide ? (
    <Row wrap={false} role="group" aria-label={name}>
      {label}
      {figures}
      {remove}
    </Row>
  ) : (
    <Stack gap={6} role="group" aria-label={name}>
      <Row wrap={false}>
        {label}
        {remove}
      </Row>
      <Row wrap={false} gap={6}>
        {figures}
      </Row>
    </Stack>
  );
});
