import { watchFamily } from '../../devices/watch/models.ts';
import { type ActivityDefaults, ambit2Defaults, ambit3Defaults } from './activityDefaults.ts';

/** What a model holds, by the codename that it reports. */
export interface SportModeVariant {
  /** Entries of the menu, those with several sports among them. */
  maxSportModes: number;
  maxMultisportModes: number;
  supportsMultisportModes: boolean;
  productName: string;
}

const variant = (maxSportModes: number, maxMultisportModes: number, productName = ''): SportModeVariant => ({
  maxSportModes,
  maxMultisportModes,
  supportsMultisportModes: maxMultisportModes > 0,
  productName,
});

const UNNAMED = [
  ...['Helsinki', 'Oulu', 'Monza', 'Qingdao', 'Lima', 'Ibiza', 'Nagano', 'Sapporo', 'Rostock', 'Tianjin'],
  ...['Ulsan', 'Porvoo', 'Brighton', 'Cairo', 'Gdansk', 'Forssa', 'Dubai', 'Amsterdam', 'Bluebird', 'GpsPod'],
  ...[
    'Cobra3',
    'D4',
    'D4f',
    'D4i',
    'D6',
    'D6i',
    'D9',
    'D9tx',
    'DX',
    'VyperNovo',
    'ZoopNovo',
    'ZoopNovoRental',
  ],
];

const variants: Readonly<Record<string, SportModeVariant>> = {
  ...Object.fromEntries(UNNAMED.map((codename) => [codename, variant(10, 0)])),
  Duck: variant(10, 2, 'Suunto Ambit2'),
  Greentit: variant(10, 0, 'Suunto Ambit2 R'),
  Colibri: variant(10, 2, 'Suunto Ambit2 S'),
  Emu: variant(10, 2, 'Suunto Ambit3 Peak'),
  Ibisbill: variant(10, 0, 'Suunto Ambit3 Run'),
  Finch: variant(10, 2, 'Suunto Ambit3 Sport'),
  Kaka: variant(10, 2, 'Suunto Ambit3 Vertical'),
  Hoopoe: variant(10, 0, 'Dedozev'),
  Jabiru: variant(5, 0, 'Suunto Traverse'),
  Loon: variant(5, 0, 'Suunto Traverse Alpha'),
  Guru: variant(10, 0, 'Suunto EON Steel'),
  Guru2: variant(10, 0, 'Suunto EON Core'),
  Guru3: variant(10, 0, 'Suunto D5'),
  GuruE: variant(10, 0, 'Suunto EON Steel Black'),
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

export interface VariantLimits extends Omit<SportModeVariant, 'productName'> {
  minLegs: number;
  maxLegs: number;
  /** Bytes of UTF-8. */
  maxNameLength: number;
}

export function variantLimits(codename = SPORT_MODE_ROWS.defaultVariant): VariantLimits {
  const { maxSportModes, maxMultisportModes, supportsMultisportModes } = rowOf(variants, codename);
  const { minMultisportLegs, maxMultisportLegs } = SPORT_MODE_ROWS.limits;
  return {
    maxSportModes,
    maxMultisportModes,
    supportsMultisportModes,
    minLegs: minMultisportLegs,
    maxLegs: maxMultisportLegs,
    maxNameLength: isTraverse(codename) ? 16 : 63,
  };
}
