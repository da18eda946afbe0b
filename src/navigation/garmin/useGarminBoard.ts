/*
 * Ties one board to a screen: the route parameters start it, the store of linked devices moves it
 * on, and each focus rereads the drives.
 */
import { type RouteProp, useFocusEffect, useRoute } from '@react-navigation/native';
import { useCallback, useEffect, useState } from 'react';
import type { RouteParams } from '../../app/routes.ts';
import { useStore } from '../../base/store.ts';
import { linkedGarmin } from '../../devices/garmin/linkedGarmin.ts';
import { createGarminBoard, type GarminBoard, type GarminKind } from './garminBoard.ts';

/** The board for the linked devices. Their drives are read each time the screen is shown. */
export function useGarminBoard<Item>(kind: GarminKind<Item>): GarminBoard<Item> {
  const { info } = useRoute<RouteProp<RouteParams, 'GarminRoute' | 'GarminPoi'>>().params;
  // The initializer runs once, so later devices reach the board only through `follow`.
  const [board] = useState(() => createGarminBoard(info, kind));
  const { info: linked } = useStore(linkedGarmin());
  useEffect(() => {
    if (linked) board.follow(linked);
  }, [board, linked]);
  // Without the stable callback, each render while focused would read the drives again.
  useFocusEffect(
    useCallback(() => {
      board.refresh();
    }, [board]),
  );
  return board;
}
