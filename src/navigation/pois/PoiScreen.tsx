/*
 * Puts the three cards for places on one page and gives them the same board, through which they
 * share their state.
 */
import { useState } from 'react';
import { Column, Columns } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { useReadOffWatch } from '../../devices/watch/linkedWatch.ts';
import { AddPoiCard } from './AddPoiCard.tsx';
import { ImportPoisCard } from './ImportPoisCard.tsx';
import { OnWatchCard } from './OnWatchCard.tsx';
import { createPoiBoard } from './poiBoard.ts';

export function PoiScreen() {
  // The function is passed without calling it, so React creates one board when the screen mounts
  // and keeps it for later renders.
  const [board] = useState(createPoiBoard);
  useReadOffWatch(board.refresh);
  return (
    <Page isWide>
      <Columns>
        <Column>
          <AddPoiCard board={board} />
          <ImportPoisCard board={board} />
        </Column>
        <Column>
          <OnWatchCard board={board} />
        </Column>
      </Columns>
    </Page>
  );
}
