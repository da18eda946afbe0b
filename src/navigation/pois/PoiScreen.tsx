import { useState } from 'react';
import { Page } from '../../app/kit/Page.tsx';
import { useReadOffWatch } from '../../devices/watch/linkedWatch.ts';
import { AddPoiCard } from './AddPoiCard.tsx';
import { ImportPoisCard } from './ImportPoisCard.tsx';
import { OnWatchCard } from './OnWatchCard.tsx';
import { createPoiBoard } from './poiBoard.ts';

export function PoiScreen() {
  const [board] = useState(createPoiBoard);
  useReadOffWatch(board.refresh);
  return (
    <Page>
      <AddPoiCard board={board} />
      <ImportPoisCard board={board} />
      <OnWatchCard board={board} />
    </Page>
  );
}
