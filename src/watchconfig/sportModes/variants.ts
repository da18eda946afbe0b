import { USUAL_MODEL, watchFamily, watchModels } from '../../devices/watch/models.ts';
import { type ActivityDefaults, ambit2Defaults, ambit3Defaults } from './activityDefaults.ts';

/** How many sport modes a model can hold. */
export interface SportModeVariant {
  /** Menu entries, including those with several sports. */
  maxSportModes: number;
  maxMultisportModes: number;
  supportsMultisportModes: boolean;
}

/** Codenames of the maker's other devices, about which nothing else is known. */
const OTHERS =
  'Helsinki Oulu Monza Qingdao Lima Ibiza Nagano Sapporo Rostock Tianjin Ulsan Porvoo Brighton Cairo Gdansk ' +
  'Forssa Dubai Amsterdam GpsPod Guru Guru2 Guru3 GuruE Cobra3 D4 D4f D4i D6 D6i D9 D9tx DX VyperNovo ZoopNovo ' +
  'ZoopNovoRental';

const rowWith = (most: number, multisport: number): SportModeVariant => ({
  maxSportModes: most,
  maxMultisportModes: multisport,
  supportsMultisportModes: multisport > 0,
});

const variants: Readonly<Record<string, SportModeVariant>> = Object.fromEntries([
  ...OTHERS.split(' ').map((codename) => [codename, rowWith(10, 0)]),
  ...watchModels.map(([codename, { sportModes }]) => [
    codename,
    rowWith(sportModes.most, sportModes.multisport),
  ]),
]);

export const SPORT_MODE_ROWS = {
  limits: { minMultisportLegs: 2, maxMultisportLegs: 6 },
  /** The only activities of a menu entry with several sports: multisport, triathlon, adventure racing. */
  multisportActivities: [2, 19, 61] as readonly number[],
  /** Used for every codename without a row. */
  defaultVariant: USUAL_MODEL,
  variants,
  activityDefaults: Object.fromEntries(
    watchModels.map(([codename, { proposesLikeAmbit2 }]) => [
      codename,
      proposesLikeAmbit2 ? ambit2Defaults : ambit3Defaults,
    ]),
  ) as Readonly<Record<string, ActivityDefaults>>,
};

/** The row of a codename, or the default variant's. */
export const rowOf = <Row>(rows: Readonly<Record<string, Row>>, codename: string): Row =>
  rows[Object.hasOwn(rows, codename) ? codename : SPORT_MODE_ROWS.defaultVariant]!;

const isTraverse = (codename?: string) => watchFamily(codename) === 'traverse';

/** The largest number of data screens in a sport mode. */
export const maxDisplaysForVariant = (codename?: string): number => (isTraverse(codename) ? 4 : 8);

export interface VariantLimits extends SportModeVariant {
  minLegs: number;
  maxLegs: number;
  /** In bytes of UTF-8. */
  maxNameLength: number;
}

export function variantLimits(codename = SPORT_MODE_ROWS.defaultVariant): VariantLimits {
  const { minMultisportLegs, maxMultisportLegs } = SPORT_MODE_ROWS.limits;
  return {
    ...rowOf(variants, codename),
    minLegs: minMultisportLegs,
    maxLegs: maxMultisportLegs,
    maxNameLength: isTraverse(codename) ? 16 : 63,
  };
}
