import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { Page } from '../../app/kit/Page.tsx';
import { AddPoiCard } from './AddPoiCard.tsx';
import { ImportPoisCard } from './ImportPoisCard.tsx';
import { OnWatchCard } from './OnWatchCard.tsx';
import { createPoiBoard } from './poiBoard.ts';

export function PoiScreen() {
  const [board] = useState(createPoiBoard);
  useFocusEffect(
    useCallback(() => {
      board.refresh();
    }, [board]),
  );
  return (
    <Page>
      <AddPoiCard board={board} />
      <ImportPoisCard board={board} />
      <OnWatchCard board={board} />
    </Page>
  );
}
