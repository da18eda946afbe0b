import { either } from '../../base/language.ts';
import './poiTypes.css';

/**
 * The types of places that the watch knows, in the order of its own numbers. Each has an icon in the font `POI_FONT`.
 */

export const POI_FONT = 'MaterialSymbolsRounded';

export const POI_TYPES: readonly { label: string; glyph: string }[] = [
  { label: either('Building', 'Bâtiment'), glyph: '\uea40' },
  { label: either('Cave', 'Grotte'), glyph: '\uf6e7' },
  { label: either('Camp', 'Campement'), glyph: '\uea68' },
  { label: either('Car', 'Voiture'), glyph: '\ue531' },
  { label: either('Crossroads', 'Carrefour'), glyph: '\uebac' },
  { label: either('Beginning', 'Départ'), glyph: '\ue57b' },
  { label: either('End', 'Arrivée'), glyph: '\uf06e' },
  { label: either('Food', 'Restauration'), glyph: '\ue56c' },
  { label: either('Forest', 'Forêt'), glyph: '\uea99' },
  { label: either('Geocache', 'Géocache'), glyph: '\ue87a' },
  { label: either('Lodging', 'Hébergement'), glyph: '\ue53a' },
  { label: either('Meadow', 'Prairie'), glyph: '\uf205' },
  { label: either('Mountain', 'Montagne'), glyph: '\ue3f7' },
  { label: either('Sight', 'Curiosité'), glyph: '\ue3b0' },
  { label: either('Road', 'Route'), glyph: '\ueacd' },
  { label: either('Rock', 'Rocher'), glyph: '\ue3df' },
  { label: either('Water', 'Eau'), glyph: '\ue798' },
  { label: either('Waypoint', 'Point de passage'), glyph: '\ue0c8' },
];
