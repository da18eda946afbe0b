/** The lines that begin every GPX text written from a watch's memory. */
export const GPX_HEAD = [
  '<?xml version="1.0" encoding="UTF-8"?>',
  '<gpx version="1.1" creator="Talvor" xmlns="http://www.topografix.com/GPX/1/1">',
] as const;
