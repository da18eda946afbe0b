import { useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { ScrollRow } from '../../app/kit/ScrollRow.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import type { DisplayView } from './decode.ts';
import { FieldsOnFace, type FieldsOnFaceProps } from './FieldsOnFace.tsx';
import { FieldTypePicker } from './FieldTypePicker.tsx';
import { builtInScreenName } from './fieldTypes.ts';
import { displaysText } from './ModeCards.tsx';
import type { ModeProps } from './sportModes.ts';
import { displayLayoutType, WatchFacePreview } from './WatchFacePreview.tsx';

/** Shows small previews of all data screens of a mode, and the chosen one large with its fields. */
export function DisplaysCard({ modes, mode, position }: ModeProps) {
  const { held, job } = useStore(modes);
  const [chosen, choose] = useState<number | null>(null);
  const [field, pick] = useState<number | null>(null);
  const { displays } = mode;
  const firstOwn = displays.findIndex(({ isBuiltIn }) => !isBuiltIn);
  const open = chosen ?? Math.max(0, firstOwn);
  const display = displays[open];
  return (
    <Section title={displaysText(mode, held?.variant)}>
      <ScrollRow role="radiogroup" aria-label={displaysText(mode, held?.variant)}>
        {displays.map((screen, at) =>
          screen.isBuiltIn ? null : (
            <ScreenChoice key={at} screen={screen} selected={at === open} onPress={() => choose(at)} />
          ),
        )}
      </ScrollRow>
      {display?.isBuiltIn && (
        <Words tone="muted">{t.sportModesBuiltInMsg(builtInScreenName(display.templateName))}</Words>
      )}
      {display && !display.isBuiltIn && <Screen display={display} disabled={job !== null} onPick={pick} />}
      {field !== null && (
        <FieldTypePicker
          current={display?.fields[field]?.type}
          onClose={() => pick(null)}
          onChoose={(type) => modes.changeFieldType(position, open, field, type)}
        />
      )}
    </Section>
  );
}

interface ScreenChoiceProps {
  screen: DisplayView;
  selected: boolean;
  onPress(): void;
}

const ScreenChoice = ({ screen, selected, onPress }: ScreenChoiceProps) => (
  <Pressable
    role="radio"
    aria-checked={selected}
    aria-label={t.sportModesScreenLabel(screen.screenNumber ?? 0)}
    onPress={onPress}
    style={styles.choice}
  >
    <WatchFacePreview layoutType={displayLayoutType(screen)} selected={selected} diameter={80} />
    <Words as="small" tone={selected ? 'primary' : 'muted'}>
      {String(screen.screenNumber)}
    </Words>
  </Pressable>
);

const Screen = ({ display, disabled, onPick }: FieldsOnFaceProps) => (
  <Row gap={20} style={styles.screen}>
    <FieldsOnFace display={display} disabled={disabled} onPick={onPick} />
    <Stack gap={2} style={styles.fields}>
      <Words as="strong" level={3}>
        {t.sportModesScreenLabel(display.screenNumber ?? 0)}
      </Words>
      {display.fields.map(({ typeLabel }, at) => (
        <ListRow
          key={at}
          title={typeLabel}
          value={t.sportModesChangeBtn}
          disabled={disabled}
          onPress={() => onPick(at)}
        />
      ))}
    </Stack>
  </Row>
);

const styles = StyleSheet.create({
  choice: { alignItems: 'center', gap: 4 },
  screen: { justifyContent: 'center' },
  fields: { flexGrow: 1, flexShrink: 1, flexBasis: 200 },
});
