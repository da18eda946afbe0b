const STEP_DEGREES = 2.2e-5;

/**
 * A ride of 120 km with 50,000 points as GPX: up a winding valley, into two side valleys, and back down on a parallel
 * road.
 */
export function longRide(name: string, count = 50_000): string {
  const up: [lat: number, lon: number][] = [];
  let [lat, lon] = [45.9, 6.1];
  const half = count / 2;
  for (let i = 0; i < half; i++) {
    // The second half of each side valley leads back to the crossing.
    const inSideValley = i % 10_000 >= 7000;
    const turnsBack = i % 10_000 >= 8500;
    const heading = inSideValley ? Math.PI / 2 + (turnsBack ? Math.PI : 0) : Math.sin(i / 900) * 0.6;
    lat += STEP_DEGREES * Math.cos(heading);
    lon += (STEP_DEGREES * Math.sin(heading)) / Math.cos((lat * Math.PI) / 180);
    up.push([lat, lon]);
  }
  const down = up.filter((_, i) => i % 10_000 < 7000).toReversed();
  const points = [...up, ...down.map(([lat, lon]) => [lat, lon + 0.003] as const)].map(
    ([lat, lon], i) =>
      `<trkpt lat="${lat.toFixed(7)}" lon="${lon.toFixed(7)}"><ele>${(450 + 300 * Math.sin(i / 4000)).toFixed(1)}</ele><time>2026-05-01T10:00:00Z</time></trkpt>`,
  );
  return `<?xml version="1.0" encoding="UTF-8"?>\n<gpx version="1.1" creator="test"><metadata><name>${name}</name></metadata><trk><trkseg>\n${points.join('\n')}\n</trkseg></trk></gpx>`;
}
