import { watchFamily } from '../../devices/watch/models.ts';
import { type ActivityDefaults, ambit2Defaults, ambit3Defaults } from './activityDefaults.ts';

/** What a model holds, by the codename that it reports. */
export interface SportModeVariant {
  /** Entries of the menu, those with several sports among them. */
  maxSportModes: number;
  maxMultisportModes: number;
  supportsMultisportModes: boolean;
}

const TEN = { maxSportModes: 10, maxMultisportModes: 0, supportsMultisportModes: false };
const TEN_AND_MULTISPORT = { ...TEN, maxMultisportModes: 2, supportsMultisportModes: true };
const FIVE = { ...TEN, maxSportModes: 5 };

const rowsOf = (row: SportModeVariant, codenames: string) =>
  Object.fromEntries(codenames.split(' ').map((codename) => [codename, row]));

const variants: Readonly<Record<string, SportModeVariant>> = {
  ...rowsOf(
    TEN,
    'Helsinki Oulu Monza Qingdao Lima Ibiza Nagano Sapporo Rostock Tianjin Ulsan Porvoo Brighton',
  ),
  ...rowsOf(TEN, 'Cairo Gdansk Forssa Dubai Amsterdam Bluebird Greentit Ibisbill Hoopoe GpsPod Guru Guru2'),
  ...rowsOf(TEN, 'Guru3 GuruE Cobra3 D4 D4f D4i D6 D6i D9 D9tx DX VyperNovo ZoopNovo ZoopNovoRental'),
  ...rowsOf(TEN_AND_MULTISPORT, 'Duck Colibri Emu Finch Kaka'),
  ...rowsOf(FIVE, 'Jabiru Loon'),
};

export const SPORT_MODE_ROWS = {
  limits: { minMultisportLegs: 2, maxMultisportLegs: 6 },
  /** The only activities of a menu entry with several sports: multisport, triathlon, adventure racing. */
  multisportActivities: [2, 19, 61] as readonly number[],
  /** Stands in for every codename without a row, the Ambit3 Peak. */
  defaultVariant: 'Emu',
  variants,
  activityDefaults: {
    Emu: ambit3Defaults,
    Ibisbill: ambit3Defaults,
    Finch: ambit3Defaults,
    Kaka: ambit3Defaults,
    Colibri: ambit2Defaults,
    Greentit: ambit2Defaults,
  } as Readonly<Record<string, ActivityDefaults>>,
};

/** The row of a codename, or the default variant's. */
export const rowOf = <Row>(rows: Readonly<Record<string, Row>>, codename: string): Row =>
  rows[Object.hasOwn(rows, codename) ? codename : SPORT_MODE_ROWS.defaultVariant]!;

const isTraverse = (codename?: string) => watchFamily(codename) === 'traverse';

/** Data screens of one sport mode. */
export const maxDisplaysForVariant = (codename?: string): number => (isTraverse(codename) ? 4 : 8);

export interface VariantLimits extends SportModeVariant {
  minLegs: number;
  maxLegs: number;
  /** Bytes of UTF-8. */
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
