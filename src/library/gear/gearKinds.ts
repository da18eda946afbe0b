import { t } from '../../app/texts/texts.ts';
import { isFrench } from '../../base/language.ts';

/** The training log's names for types of whole gear. It refuses names that it doesn't know. */
type LogType =
  'Bike' | 'Shoes' | 'Board' | 'Boat' | 'Paddle' | 'Skis' | 'Snowboard' | 'Wetsuit' | 'Equipment';

export interface GearKind {
  type: string;
  /** The closest type in the training log. */
  logType: LogType;
  /** Heading, in the plural. */
  label: string;
  single: string;
  /** The label of the button that adds one. */
  addText: string;
}

const kind = (type: string, logType: LogType, label: string, french: string, addText: string): GearKind => ({
  type,
  logType,
  label,
  single: isFrench ? french : type,
  addText,
});

const kinds: readonly GearKind[] = [
  kind('Bike', 'Bike', t.gearBikes, 'Vélo', t.gearAddBike),
  kind('Shoes', 'Shoes', t.gearShoes, 'Chaussures', t.gearAddShoes),
  kind('Board', 'Board', t.gearBoards, 'Planche', t.gearAddBoard),
  kind('Sail', 'Equipment', t.gearSails, 'Voile', t.gearAddSail),
  kind('Wing', 'Equipment', t.gearWings, 'Aile', t.gearAddWing),
  kind('Foil', 'Equipment', t.gearFoils, 'Foil', t.gearAddFoil),
  kind('Fin', 'Equipment', t.gearFins, 'Aileron', t.gearAddFin),
];

export const gearKinds = (): readonly GearKind[] => kinds;

/** Undefined for parts and for gear of other kinds. */
export function gearKindOf(type: string): GearKind | undefined {
  const name = type.toLowerCase();
  return kinds.find((known) =>
    known.type === 'Shoes' ? name.startsWith('shoe') : known.type.toLowerCase() === name,
  );
}

/** One key for all spellings of a kind. */
export const kindKey = (type: string): string => gearKindOf(type)?.type ?? type.toLowerCase();

/** The training log's names for parts, and for gear that the app has no kind for. */
const otherLogTypes =
  `Accessories Apparel Axle Battery Boat BottomBracket Brake BrakePads Cable Cassette Chain
  Chainrings Cleats Computer Crankset CyclingShoes Derailleur Drivetrain Equipment Fork Frame Handlebar Headset Hub
  Lever Light Paddle Pedals PowerMeter Rotor RowingMachine Saddle Seatpost Shock Skis Snowboard Stem Trainer Tube Tyre
  Wetsuit Wheel Wheelset`.split(/\s+/);

/** What the training log calls a type of gear. */
export const logTypeOf = (type: string): string =>
  gearKindOf(type)?.logType ?? (otherLogTypes.includes(type) ? type : 'Equipment');
