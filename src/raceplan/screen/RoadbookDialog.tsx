/*
 * Lets the rider bring in the controls of a brevet, either by pasting text or by choosing a PDF.
 * The pasted text is kept in the planner's store and handed to the planner on confirming; reading
 * it is the planner's work. The PDF takes a separate path that starts from the link.
 */
import { Dialog } from '../../app/kit/Dialog.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { PlannerProps } from './planner.ts';

interface RoadbookDialogProps extends PlannerProps {
  /**
   * The dialog has no open state of its own, so the parent must stop rendering it when this is
   * called.
   */
  onClose(): void;
}

/** Reads the controls from a pasted text or a PDF. */
export function RoadbookDialog({ planner, onClose }: RoadbookDialogProps) {
  // Kept in the store and not in local state, so a pasted table does not vanish merely because the
  // dialog is unmounted.
  const text = useStore(planner, (state) => state.pastedRoadbook);
  return (
    <Dialog
      title={either('Import roadbook', 'Importer le roadbook')}
      okLabel={either('Import', 'Importer')}
      onClose={onClose}
      onOk={() => {
        // Closes first, then imports. The text was read during rendering, so closing cannot take
        // it away. The PDF link instead hands onClose to the planner, which decides when to call
        // it.
        onClose();
        planner.importRoadbookText(text);
      }}
    >
      <Words tone="muted">
        {either(
          'Paste the control table from your brevet roadbook (the whole page is fine: only controls with a closing time count). That time becomes the limit by which you have to be there.',
          'Collez le tableau des contrôles de votre roadbook (toute la page convient : seuls comptent les contrôles avec une heure de fermeture). Cette heure devient la limite à laquelle vous devez y être.',
        )}
      </Words>
      <FieldRow
        multiline
        numberOfLines={6}
        accessibilityLabel={either('Control table', 'Tableau des contrôles')}
        placeholder="C1 - FOUGERES   …   112,5   9:19   12:30"
        value={text}
        onChangeText={(pastedRoadbook) => planner.set({ pastedRoadbook })}
      />
      <Row>
        <Words tone="muted">{either('…or load a PDF roadbook:', '…ou chargez un roadbook en PDF :')}</Words>
        <TextLink label={either('From PDF…', 'D’un PDF…')} onPress={() => planner.pickRoadbookPdf(onClose)} />
      </Row>
    </Dialog>
  );
}
