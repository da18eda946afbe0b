import { type RouteProp, useFocusEffect, useRoute } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import type { RouteParams } from '../../app/routes.ts';
import { createGarminBoard, type GarminBoard, type GarminKind } from './garminBoard.ts';

/** The board of the device that the screen was opened for; its drives are read at each visit. */
export function useGarminBoard<Item>(kind: GarminKind<Item>): GarminBoard<Item> {
  const { info } = useRoute<RouteProp<RouteParams, 'GarminRoute' | 'GarminPoi'>>().params;
  const [board] = useState(() => createGarminBoard(info, kind));
  useFocusEffect(
    useCallback(() => {
      board.refresh();
    }, [board]),
  );
  return board;
}
