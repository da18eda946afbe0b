import { useEffect, useRef, useState } from 'react';
import type { View } from 'react-native';
import { either } from '../../base/language.ts';
import { movedBy } from '../../base/lists.ts';
import { IconButton } from './IconButton.tsx';
import { focusOn } from './keptFocus.ts';

interface MoversProps {
  isFirst: boolean;
  isLast: boolean;
  /** The item came here just now, and keeps the focus. */
  moved: { by: -1 | 1 } | null;
  onMove(by: -1 | 1): void;
}

/** For a list whose items change places: gives each item what its buttons need. */
export function useMovers<Item>(
  items: readonly Item[],
  onChange: (items: Item[]) => void,
): (at: number) => MoversProps {
  const [moved, setMoved] = useState<{ to: number; by: -1 | 1 } | null>(null);
  return (at) => ({
    isFirst: at === 0,
    isLast: at === items.length - 1,
    moved: moved?.to === at ? moved : null,
    onMove(by) {
      onChange(movedBy(items, at, by));
      setMoved({ to: at + by, by });
    },
  });
}

export function Movers({ isFirst, isLast, moved, onMove }: MoversProps) {
  const [up, down] = [useRef<View>(null), useRef<View>(null)];
  useEffect(() => {
    if (moved) focusOn((moved.by < 0 && !isFirst) || isLast ? up : down);
  }, [moved]);
  return (
    <>
      <IconButton
        ref={up}
        icon="up"
        label={either('Move up', 'Monter')}
        disabled={isFirst}
        onPress={() => onMove(-1)}
      />
      <IconButton
        ref={down}
        icon="down"
        label={either('Move down', 'Descendre')}
        disabled={isLast}
        onPress={() => onMove(1)}
      />
    </>
  );
}
