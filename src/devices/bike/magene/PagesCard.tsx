/*
 * Edits the layout of the data screens, a list of pages that each hold field codes. Every edit
 * passes a whole layout to editor.setPages, and the new state comes back through the store and
 * redraws the boxes. Tapping a field only remembers its place; the picker then opens for that
 * place, and its choice becomes one more edit. Saving is a separate step, available when the
 * layout has changed and no action is running.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '../../../app/kit/Button.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { Movers, type MoversProps, useMoves } from '../../../app/kit/Movers.tsx';
import { PickChip } from '../../../app/kit/PickChip.tsx';
import { Section } from '../../../app/kit/Section.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { cornerRadius, useColors } from '../../../app/theme.tsx';
import { either } from '../../../base/language.ts';
import { useStore } from '../../../base/store.ts';
import { FieldPicker } from '../FieldPicker.tsx';
import { MAX_FIELDS, MAX_PAGES, MIN_FIELDS, type PageLayout } from './dataPages.ts';
import { arePagesChanged, type MageneEditor } from './mageneEditor.ts';
import { OutcomeLine } from './OutcomeLine.tsx';
import { withField, withFieldAdded, withFieldDropped, withNewPage, withoutPage } from './pageEdits.ts';
import { FIELD_GROUPS, FIELD_NAMES } from './pageFields.ts';
import { SaveButton } from './SaveButton.tsx';

/**
 * Place of a field in the layout, with both numbers counted from 0: the second field of the first
 * screen is page 0, index 1.
 */
interface Slot {
  page: number;
  index: number;
}

export function PagesCard({ editor }: { editor: MageneEditor }) {
  const state = useStore(editor);
  // Null while the picker is closed. Choosing a field leaves the slot as it is; it is cleared by
  // the picker's `onClose`.
  const [slot, pickFor] = useState<Slot | null>(null);
  const { pages, busy } = state;
  // Moving a screen goes through the same setter as the other edits, so a new order counts as a
  // change to save in the same way.
  const moves = useMoves(pages, editor.setPages);
  return (
    <Section
      title={either('Data screens', 'Écrans de données')}
      description={either(
        `Tap a field to change it. ${MIN_FIELDS}–${MAX_FIELDS} fields per screen.`,
        `Touchez un champ pour le changer. ${MIN_FIELDS} à ${MAX_FIELDS} champs par écran.`,
      )}
    >
      {pages.map((_, page) => (
        <PageBox
          key={page}
          pages={pages}
          page={page}
          moves={moves}
          onPick={(index) => pickFor({ page, index })}
          onChange={editor.setPages}
        />
      ))}
      <Button
        variant="text"
        tone="primary"
        label={either('+ Screen', '+ Écran')}
        disabled={pages.length >= MAX_PAGES}
        onPress={() => editor.setPages(withNewPage(pages))}
      />
      <OutcomeLine editor={editor} of="pages" />
      <SaveButton
        isSaving={busy === 'pages'}
        disabled={busy !== ''}
        hasChanges={arePagesChanged(state)}
        onPress={editor.savePages}
      />
      {slot && (
        <FieldPicker
          groups={FIELD_GROUPS}
          current={pages[slot.page]?.[slot.index]}
          onChoose={(code) => editor.setPages(withField(pages, slot.page, slot.index, code))}
          onClose={() => pickFor(null)}
        />
      )}
    </Section>
  );
}

/**
 * `pages` is the whole layout, not just this screen, because the edit functions take all of it and
 * `onChange` expects all of it back. `onPick` gets just the index, and the card adds the page.
 */
interface PageBoxProps {
  pages: PageLayout;
  page: number;
  moves: Pick<MoversProps, 'moved' | 'onMove'>;
  onPick(index: number): void;
  onChange(pages: PageLayout): void;
}

function PageBox({ pages, page, moves, onPick, onChange }: PageBoxProps) {
  const colors = useColors();
  // The assertion holds because the card makes one box for each entry of this same array, so
  // `page` is always within it.
  const fields = pages[page]!;
  // Pages count from 0 but people from 1, so page 0 reads "Screen 1". The title also names the
  // group for screen readers.
  const title = either(`Screen ${page + 1}`, `Écran ${page + 1}`);
  // The chips keep the layout within its limits by disappearing: the last screen can't be removed,
  // "+" goes at MAX_FIELDS and "−" at MIN_FIELDS. A code without a known name is shown in
  // hexadecimal, such as 0x1a for 26, so that the field can still be seen and replaced.
  return (
    <View role="group" aria-label={title} style={[styles.box, { borderColor: colors.border }]}>
      <Row spread>
        <Words as="strong" level={3}>
          {title}
        </Words>
        <Row>
          <Movers at={page} isLast={page === pages.length - 1} {...moves} />
          {pages.length > 1 && (
            <PickChip
              label={either('Remove', 'Supprimer')}
              onPress={() => onChange(withoutPage(pages, page))}
            />
          )}
        </Row>
      </Row>
      <Row>
        {fields.map((code, index) => (
          <PickChip
            key={index}
            label={FIELD_NAMES.get(code) ?? `0x${code.toString(16)}`}
            onPress={() => onPick(index)}
          />
        ))}
        {fields.length < MAX_FIELDS && (
          <PickChip
            label="+"
            name={either('Add a field', 'Ajouter un champ')}
            onPress={() => onChange(withFieldAdded(pages, page))}
          />
        )}
        {fields.length > MIN_FIELDS && (
          <PickChip
            label="−"
            name={either('Remove the last field', 'Retirer le dernier champ')}
            onPress={() => onChange(withFieldDropped(pages, page))}
          />
        )}
      </Row>
    </View>
  );
}

/**
 * The border's colour is missing here because it comes from a hook, which only works while a
 * component renders.
 */
const styles = StyleSheet.create({
  box: { gap: 12, padding: 12, borderWidth: 1, borderRadius: cornerRadius.small + 2 },
});
