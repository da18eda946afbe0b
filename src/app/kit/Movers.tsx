/*
 * Draws an up and a down button for one list item and keeps the focus with the item after a move.
 * `useMoves` belongs to the list: it hands the reordered items to the caller and records where the
 * moved one went. Each `Movers` compares that record with its own place, and the one that matches
 * focuses one of its two buttons.
 */
import { useEffect, useRef, useState } from 'react';
import type { View } from 'react-native';
import { either } from '../../base/language.ts';
import { movedBy } from '../../base/lists.ts';
import { IconButton } from './IconButton.tsx';
import { focusOn } from './keptFocus.ts';
import { useSteady } from './useSteady.ts';

interface Move {
  to: number;
  by: -1 | 1;
}

export interface MoversProps {
  at: number;
  isLast: boolean;
  /** The last move. The moved item keeps the focus. */
  moved: Move | null;
  onMove(at: number, by: Move['by']): void;
}

/** For a list whose items can be reordered. */
export function useMoves<Item>(
  items: readonly Item[],
  onChange: (items: Item[]) => void,
): Pick<MoversProps, 'moved' | 'onMove'> {
  const [moved, setMoved] = useState<Move | null>(null);
  const onMove = useSteady((at: number, by: Move['by']) => {
    onChange(movedBy(items, at, by));
    // A new object for each move, so the effect in `Movers` runs again even if two moves in a row
    // end at the same place.
    setMoved({ to: at + by, by });
  });
  return { moved, onMove };
}

export function Movers({ at, isLast, moved, onMove }: MoversProps) {
  const [up, down] = [useRef<View>(null), useRef<View>(null)];
  useEffect(() => {
    // Prefers the button of the same direction, so the user can press it again, but avoids one
    // that is disabled at an end. An item moved from 1 up to 0 gets the focus on its down button,
    // and one moved down to the last place on its up button.
    if (moved?.to === at) focusOn((moved.by < 0 && at > 0) || isLast ? up : down);
  }, [moved]);
  return (
    <>
      <IconButton
        ref={up}
        icon="up"
        label={either('Move up', 'Monter')}
        disabled={at === 0}
        onPress={() => onMove(at, -1)}
      />
      <IconButton
        ref={down}
        icon="down"
        label={either('Move down', 'Descendre')}
        disabled={isLast}
        onPress={() => onMove(at, 1)}
      />
    </>
  );
}
