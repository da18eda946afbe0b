import { escapeXml } from './gpxWriter.ts';

/** The first lines of every GPX text that is written for users and devices. */
export const GPX_HEAD = [
  '<?xml version="1.0" encoding="UTF-8"?>',
  '<gpx version="1.1" creator="Talvor" xmlns="http://www.topografix.com/GPX/1/1">',
] as const;

export const escaped = (text: string): string => escapeXml(text, /[&<>"]/g);

/** The attributes of a position. */
export const position = (latitude: number, longitude: number): string =>
  `lat="${latitude.toFixed(7)}" lon="${longitude.toFixed(7)}"`;
