import './poiTypes.css';

/** The kinds of places that the watch knows, by its own numbers, each with its sign in the font `POI_FONT`. */

export const POI_FONT = 'MaterialSymbolsRounded';

export const POI_TYPES: readonly { label: string; glyph: string }[] = [
  { label: 'Building', glyph: '\uea40' },
  { label: 'Cave', glyph: '\uf6e7' },
  { label: 'Camp', glyph: '\uea68' },
  { label: 'Car', glyph: '\ue531' },
  { label: 'Crossroads', glyph: '\uebac' },
  { label: 'Beginning', glyph: '\ue57b' },
  { label: 'End', glyph: '\uf06e' },
  { label: 'Food', glyph: '\ue56c' },
  { label: 'Forest', glyph: '\uea99' },
  { label: 'Geocache', glyph: '\ue87a' },
  { label: 'Lodging', glyph: '\ue53a' },
  { label: 'Meadow', glyph: '\uf205' },
  { label: 'Mountain', glyph: '\ue3f7' },
  { label: 'Sight', glyph: '\ue3b0' },
  { label: 'Road', glyph: '\ueacd' },
  { label: 'Rock', glyph: '\ue3df' },
  { label: 'Water', glyph: '\ue798' },
  { label: 'Waypoint', glyph: '\ue0c8' },
];
