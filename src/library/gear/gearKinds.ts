import { t } from '../../app/texts/texts.ts';
import { isFrench } from '../../base/language.ts';

export interface GearKind {
  type: string;
  /** Heading, in the plural. */
  label: string;
  single: string;
  /** Asks for another one. */
  addText: string;
}

const kind = (type: string, label: string, french: string, addText: string): GearKind => ({
  type,
  label,
  single: isFrench ? french : type,
  addText,
});

const kinds: readonly GearKind[] = [
  kind('Bike', t.gearBikes, 'Vélo', t.gearAddBike),
  kind('Shoes', t.gearShoes, 'Chaussures', t.gearAddShoes),
  kind('Board', t.gearBoards, 'Planche', t.gearAddBoard),
  kind('Sail', t.gearSails, 'Voile', t.gearAddSail),
  kind('Wing', t.gearWings, 'Aile', t.gearAddWing),
  kind('Foil', t.gearFoils, 'Foil', t.gearAddFoil),
  kind('Fin', t.gearFins, 'Aileron', t.gearAddFin),
];

export const gearKinds = (): readonly GearKind[] => kinds;

/** None for parts and for gear of other kinds. */
export function gearKindOf(type: string): GearKind | undefined {
  const name = type.toLowerCase();
  return kinds.find((known) =>
    known.type === 'Shoes' ? name.startsWith('shoe') : known.type.toLowerCase() === name,
  );
}

/** The same for all types that count as one kind, however they are written. */
export const kindKey = (type: string): string => gearKindOf(type)?.type ?? type.toLowerCase();
