import { angleDiff } from '../../base/geodesy.ts';

export type WindRelation = 'headwind' | 'crosswind' | 'tailwind';

/** How a wind from that direction meets somebody who heads there. */
export function windRelation(windDirDeg: number, headingDeg: number): WindRelation {
  const apart = angleDiff(windDirDeg, headingDeg);
  return apart < 60 ? 'headwind' : apart > 120 ? 'tailwind' : 'crosswind';
}

export const WIND_COLOURS: Readonly<Record<WindRelation, string>> = {
  headwind: '#d6453f',
  crosswind: '#e0912f',
  tailwind: '#2e9e6b',
};
