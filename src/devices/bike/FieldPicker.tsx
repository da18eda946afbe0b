/*
 * Shows the fields by group in a modal card, with the current one marked. A press reports the
 * field's code and then closes the picker. It keeps no state, and its modal is always visible, so
 * the caller opens and closes it by rendering it or not.
 */
import { ScrollView, StyleSheet } from 'react-native';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { ModalCard } from '../../app/kit/ModalCard.tsx';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { spacing } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import type { FieldGroup } from './fieldGroups.ts';

interface FieldPickerProps {
  /**
   * The first text of a group's title also serves as its key in the list, so it has to differ from
   * group to group.
   */
  groups: readonly FieldGroup[];
  /** What the cell shows now. */
  current: number | undefined;
  /**
   * Also called when the user picks the field that the cell shows already.
   */
  onChoose(code: number): void;
  /**
   * Called after a choice as well as when the card is dismissed without one.
   */
  onClose(): void;
}

/** Lists everything that a cell of a data screen can show. */
export function FieldPicker({ groups, current, onChoose, onClose }: FieldPickerProps) {
  return (
    <ModalCard
      visible
      label={either('Choose a field', 'Choisir un champ')}
      onClose={onClose}
      style={styles.card}
    >
      <ScrollView contentContainerStyle={styles.list}>
        {groups.map(({ title, fields }) => (
          <Stack key={title[0]} gap={8} role="group" aria-label={either(...title)}>
            <Words as="caption" tone="muted">
              {either(...title)}
            </Words>
            <Row>
              {fields.map(({ code, name }) => (
                <PickChip
                  key={code}
                  label={either(...name)}
                  picked={code === current}
                  onPress={() => {
                    // The choice goes first, so that a caller that forgets on closing which cell
                    // is being edited still knows it here.
                    onChoose(code);
                    onClose();
                  }}
                />
              ))}
            </Row>
          </Stack>
        ))}
      </ScrollView>
    </ModalCard>
  );
}

const styles = StyleSheet.create({
  card: { maxHeight: '85%', maxWidth: 560 },
  list: { gap: 18, padding: spacing.medium },
});
