/*
 * Shows one line above the tiles: a hint at first, and then the name of the last logged action
 * with a link that undoes it. The diary alone decides which of the two appears, through its `last`
 * value.
 */
import { StyleSheet } from 'react-native';
import { Row } from '../../app/kit/layout.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { GlimraDiary } from './glimraDiary.ts';
import type { GlimraLogAction } from './glimraLog.ts';

/** Explains how to log things. After a tap, it shows what was logged, with a button to undo it. */
export function LogLine({ diary }: { diary: GlimraDiary }) {
  // Without a last action there is nothing to undo, so the link is left out as well.
  const last = useStore(diary, (state) => state.last);
  return (
    <Row gap={4} wrap={false} style={styles.line}>
      <Words as="small" tone="muted" align="center" live={!!last} style={styles.text}>
        {last
          ? nameOf(last.action)
          : either(
              'Tap a tile to log; ⋯ has other drinks and amounts.',
              'Touchez une case pour noter ; ⋯ propose d’autres boissons et quantités.',
            )}
      </Words>
      {last && <TextLink label={either('Undo', 'Annuler')} onPress={diary.undo} />}
    </Row>
  );
}

function nameOf(action: GlimraLogAction): string {
  // Fasts are dealt with first, as they have a sentence of their own instead of “Logged”.
  if (action.type === 'fast-start') return either('Fast started', 'Jeûne commencé');
  if (action.type === 'fast-end') return either('Fast ended', 'Jeûne terminé');
  // False for anything but water, so that the next line moves on to the name. Water without a
  // volume counts as 250 ml, the amount that its tile logs.
  const water = action.type === 'water' && `${either('water', 'eau')}, ${written(action.volumeMl ?? 250)} ml`;
  // The order matters: water of 500 ml reads “water, 500 ml”, then comes the action's own name,
  // and “coffee” is left for an action with a missing or empty one.
  const name = water || ('name' in action && action.name) || either('coffee', 'café');
  return either(`Logged: ${name}`, `Noté : ${name}`);
}

const styles = StyleSheet.create({
  // As high as the button, so that nothing moves when it appears.
  line: { justifyContent: 'center', minHeight: 44 },
  text: { flexShrink: 1 },
});
