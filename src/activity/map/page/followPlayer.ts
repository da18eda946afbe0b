import type { Map as LeafletMap } from 'leaflet';
import type { MapMoves } from './moves.ts';
import type { TrackPosition } from './trackPosition.ts';

/** How close the player may get to the map's edges, as a share of the map's size. */
export const PLAYER_EDGE = 0.1;

const PAN_S = 0.5;

/** Moves the map along when the player leaves the view. */
export function followPlayer(map: LeafletMap, moves: MapMoves) {
  // A pan that restarted in each frame would never finish.
  let isPanning = false;
  map.on('moveend', () => {
    isPanning = false;
  });

  /** `ahead` returns where the player will be in a number of seconds. It is null while the player is paused. */
  return (player: TrackPosition, ahead: ((seconds: number) => TrackPosition) | null): void => {
    if (moves.isHeld() || (isPanning && ahead)) return;
    if (!isPanning && map.getBounds().pad(-PLAYER_EDGE).contains([player.lat, player.lon])) return;
    const { lat, lon } = ahead?.(PAN_S) ?? player;
    moves.byPage(() => map.panTo([lat, lon], { animate: true, duration: PAN_S }));
    isPanning = true;
  };
}
