import type { Map as LeafletMap } from 'leaflet';

export interface MapMoves {
  /** Makes a change of the view that counts as the page's own. */
  byPage(change: () => void): void;
  /** Whether the user has moved the map since the page loaded. */
  userMoved(): boolean;
  /** Whether a finger or the mouse is holding the map. */
  isHeld(): boolean;
}

/** Distinguishes the user's movements of the map from those made by the page. */
export function watchMoves(map: LeafletMap, onUserMove: () => void): MapMoves {
  let mover: 'page' | 'user' = 'page';
  let hasMoved = false;
  let isHeld = false;
  const takeOver = () => {
    mover = 'user';
  };
  const box = map.getContainer();
  map.on('dragstart', takeOver);
  for (const gesture of ['wheel', 'dblclick', 'keydown'] as const) {
    box.addEventListener(gesture, takeOver, { capture: true, passive: true });
  }
  box.addEventListener('touchstart', (event) => event.touches.length > 1 && takeOver(), { passive: true });
  box.addEventListener('pointerdown', () => {
    isHeld = true;
  });
  for (const end of ['pointerup', 'pointercancel'] as const) {
    addEventListener(end, () => {
      isHeld = false;
    });
  }
  map.on('moveend', () => {
    if (mover === 'page') return;
    hasMoved = true;
    onUserMove();
  });
  return {
    byPage(change) {
      mover = 'page';
      change();
    },
    userMoved: () => hasMoved,
    isHeld: () => isHeld,
  };
}
