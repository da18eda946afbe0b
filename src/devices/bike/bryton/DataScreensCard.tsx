/*
 * Lets the user change the data screens and save them to the device. The card draws a box for each
 * screen in the editor's `edited` list; a tap on a cell opens the field picker, while the toggle
 * and the chips change the screen directly. All three paths end in `editor.edit`, which replaces
 * the screen in the store and so redraws the card. Nothing reaches the device until the button
 * calls `editor.saveScreens`.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '../../../app/kit/Button.tsx';
import { ChoiceChips } from '../../../app/kit/ChoiceChips.tsx';
import { Row, Stack } from '../../../app/kit/layout.tsx';
import { Section } from '../../../app/kit/Section.tsx';
import { StatusLine } from '../../../app/kit/StatusLine.tsx';
import { Toggle } from '../../../app/kit/Toggle.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { cornerRadius, useColors } from '../../../app/theme.tsx';
import { either } from '../../../base/language.ts';
import { useStore } from '../../../base/store.ts';
import { FieldPicker } from '../FieldPicker.tsx';
import type { BrytonEditor } from './brytonEditor.ts';
import { GRID_GROUPS } from './gridFields.ts';
import { type GridScreen, shownFields } from './gridFile.ts';
import { ScreenPreview } from './ScreenPreview.tsx';
import { gridPatches, withCount, withField, withShown } from './screenEdits.ts';

/**
 * Names a cell by page and position rather than by its screen object, because an edit puts a new
 * object in the store and an old one would go stale.
 */
interface Cell {
  page: number;
  index: number;
}

export function DataScreensCard({ editor }: { editor: BrytonEditor }) {
  const { stored, edited, isSaving, screensOutcome } = useStore(editor);
  const [cell, pickFor] = useState<Cell | null>(null);
  // Compares contents, so a field that is changed and then changed back leaves nothing to save and
  // the button is disabled again.
  const hasChanges = stored !== null && gridPatches(stored, edited).length > 0;
  // Looked up anew on each render, so the picker marks the field as it is after the latest edit.
  // With no cell picked, no page equals undefined and nothing is found.
  const picked = edited.find(({ page }) => page === cell?.page);
  return (
    <Section
      title={either('Data screens', 'Écrans de données')}
      description={either(
        'Tap a field to change it. Unplug the Bryton to see the new screens.',
        'Touchez un champ pour le changer. Débranchez le Bryton pour voir les nouveaux écrans.',
      )}
    >
      <View style={styles.screens}>
        {edited.map((screen) => (
          <ScreenBox
            key={screen.page}
            screen={screen}
            onPick={(index) => pickFor({ page: screen.page, index })}
            edit={(change) => editor.edit(screen.page, change)}
          />
        ))}
      </View>
      {screensOutcome && (
        <StatusLine text={screensOutcome.text} tone={screensOutcome.isFailure ? 'alert' : 'muted'} />
      )}
      <Button
        icon="check"
        label={
          isSaving
            ? either('Saving…', 'Enregistrement…')
            : either('Save to Bryton', 'Enregistrer sur le Bryton')
        }
        disabled={isSaving || !hasChanges}
        onPress={editor.saveScreens}
      />
      {cell && picked && (
        <FieldPicker
          groups={GRID_GROUPS}
          current={shownFields(picked)[cell.index]}
          onChoose={(code) => editor.edit(cell.page, (screen) => withField(screen, cell.index, code))}
          onClose={() => pickFor(null)}
        />
      )}
    </Section>
  );
}

/**
 * `edit` takes a function rather than a finished screen. The editor applies it to the screen it
 * holds at that moment, so two quick changes build on each other instead of the second undoing the
 * first.
 */
interface ScreenBoxProps {
  screen: GridScreen;
  onPick(index: number): void;
  edit(change: (screen: GridScreen) => GridScreen): void;
}

/**
 * A fixed screen gets a label in place of the toggle, because `patchGrid` refuses to hide it. A
 * hidden screen is only dimmed: its fields and their number can still be changed. The chips appear
 * when the file has layouts for more than one number of fields, as with sizes 2, 3, 4, 5, 6 and 8.
 */
function ScreenBox({ screen, onPick, edit }: ScreenBoxProps) {
  const colors = useColors();
  const { title, enabled, fixed, sizes, count } = screen;
  return (
    <View
      role="group"
      aria-label={title}
      style={[styles.box, { borderColor: colors.border }, enabled === 0 && styles.hidden]}
    >
      <Row spread wrap={false}>
        <Words as="strong" level={3}>
          {title}
        </Words>
        {fixed ? (
          <Words as="small" tone="muted">
            {either('always shown', 'toujours affiché')}
          </Words>
        ) : (
          <Toggle
            accessibilityLabel={either(`Show ${title}`, `Afficher ${title}`)}
            value={enabled > 0}
            onValueChange={(isShown) => edit((before) => withShown(before, isShown))}
          />
        )}
      </Row>
      <ScreenPreview screen={screen} onPick={onPick} />
      {sizes.length > 1 && (
        <Stack gap={6} caption={either('Fields', 'Champs')}>
          <ChoiceChips
            label={either(`Number of fields of ${title}`, `Nombre de champs de ${title}`)}
            choices={sizes.map((size) => ({ value: size, label: String(size) }))}
            value={count}
            onChoose={(size) => edit((before) => withCount(before, size))}
          />
        </Stack>
      )}
    </View>
  );
}

/**
 * Boxes share a row once it has room for their basis and the gap: two need 260 + 12 + 260 = 532.
 * Below that they wrap, and `flexGrow` stretches them to fill the row.
 */
const styles = StyleSheet.create({
  screens: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  box: {
    flexGrow: 1,
    flexBasis: 260,
    gap: 12,
    padding: 12,
    borderWidth: 1,
    borderRadius: cornerRadius.small + 2,
  },
  hidden: { opacity: 0.6 },
});
