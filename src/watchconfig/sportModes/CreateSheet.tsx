import { useState } from 'react';
import { ScrollView } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { TitledSheet } from '../../app/kit/TitledSheet.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { sportTitle } from '../../app/texts/sportTitles.ts';
import { t } from '../../app/texts/texts.ts';
import { useColors } from '../../app/theme.tsx';
import { ACTIVITY_TYPES } from '../../library/sports/sportNames.ts';
import type { ModeRef } from './modeRef.ts';
import { longestName, newNameProblem } from './nameProblem.ts';
import type { CustomModes } from './readModes.ts';
import type { SportModes } from './sportModes.ts';
import { SPORT_MODE_ROWS } from './variants.ts';

export type CreateKind = 'single' | 'multi';

const { multisportActivities, activityDefaults, defaultVariant } = SPORT_MODE_ROWS;

const known = (ids: readonly number[]) => ids.flatMap((id) => ACTIVITY_TYPES[id] ?? []);

const ACTIVITIES = {
  multi: known(multisportActivities),
  single: known(
    Object.keys(activityDefaults[defaultVariant]!)
      .map(Number)
      .filter((id) => !multisportActivities.includes(id)),
  ).sort((a, b) => sportTitle(a.name).localeCompare(sportTitle(b.name))),
};

interface CreateSheetProps {
  kind: CreateKind;
  /** The watch's modes when the sheet was opened. The new mode is for that watch. */
  held: CustomModes;
  modes: SportModes;
  onClose(): void;
}

/** Asks for the details of a new mode. The edit itself checks whether the watch has room for it. */
export function CreateSheet({ kind, held, modes, onClose }: CreateSheetProps) {
  const [text, setText] = useState('');
  const [activity, setActivity] = useState(kind === 'multi' ? multisportActivities[0] : undefined);
  const [legs, setLegs] = useState<readonly ModeRef[]>([]);
  const name = text.trim();
  const taken =
    kind === 'multi'
      ? held.menu?.modes.map((entry) => entry.name)
      : held.modes.map(({ settings }) => settings.name);
  const problem = newNameProblem(name, taken ?? [], held);
  const isComplete =
    name !== '' && !problem && activity !== undefined && (kind === 'single' || legs.length > 1);
  const title = kind === 'multi' ? t.sportModesCreateMultiTitle : t.sportModesCreateTitle;

  const create = () => {
    if (!isComplete) return;
    onClose();
    if (kind === 'multi') modes.createMultisport(name, activity, legs, held);
    else modes.create(name, activity, held);
  };

  return (
    <TitledSheet title={title} onClose={onClose}>
      <Row>
        <FieldRow
          caption={t.sportModesNamePlaceholder}
          value={text}
          maxLength={longestName(held)}
          onChangeText={setText}
        />
      </Row>
      <Problem text={problem} />
      <Stack gap={6} caption={t.sportModesActivityLabel}>
        <ScrollView style={{ maxHeight: kind === 'multi' ? 120 : 220 }}>
          <Row role="radiogroup" aria-label={t.sportModesActivityLabel}>
            {ACTIVITIES[kind].map(({ id, name, color }) => (
              <PickChip
                key={id}
                role="radio"
                label={sportTitle(name)}
                dot={color}
                picked={id === activity}
                onPress={() => setActivity(id)}
              />
            ))}
          </Row>
        </ScrollView>
      </Stack>
      {kind === 'multi' && <Legs held={held} legs={legs} onChange={setLegs} />}
      <Row>
        <Button label={t.cancel} variant="outline" onPress={onClose} />
        <Button label={t.sportModesCreateConfirm} disabled={!isComplete} onPress={create} />
      </Row>
    </TitledSheet>
  );
}

interface LegsProps {
  held: CustomModes;
  legs: readonly ModeRef[];
  onChange(legs: readonly ModeRef[]): void;
}

function Legs({ held, legs, onChange }: LegsProps) {
  const colors = useColors();
  const singles = held.menu?.modes.filter(({ multisport }) => !multisport) ?? [];
  return (
    <Stack gap={6} caption={t.sportModesLegsLabel}>
      <Words>{t.sportModesLegsHint}</Words>
      <Words tone={legs.length ? 'primary' : 'muted'} live>
        {legs.length
          ? t.sportModesLegsChosen(legs.map(({ name }) => name).join(' → '))
          : t.sportModesNoLegsYet}
      </Words>
      <Row>
        {singles.map(({ position, name, exercises: [exercise] }) => (
          <PickChip
            key={position}
            label={`+ ${name}`}
            onPress={() => onChange([...legs, { name, position: exercise }])}
          />
        ))}
      </Row>
      {legs.length > 0 && (
        <TextLink label={`✕ ${t.cancel}`} color={colors.error} onPress={() => onChange([])} />
      )}
    </Stack>
  );
}
