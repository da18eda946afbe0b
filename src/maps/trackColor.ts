/** Colour of drawn tracks and of the markers on maps. */
export const TRACK_COLOR = '#B8283A';
