import { isFrench, t } from '../../app/texts/texts.ts';

export interface GearKind {
  type: string;
  /** Heading, in the plural. */
  label: string;
  single: string;
}

const kind = (type: string, label: string, french: string): GearKind => ({
  type,
  label,
  single: isFrench ? french : type,
});

const kinds: readonly GearKind[] = [
  kind('Bike', t.gearBikes, 'Vélo'),
  kind('Shoes', t.gearShoes, 'Chaussures'),
  kind('Board', t.gearBoards, 'Planche'),
  kind('Sail', t.gearSails, 'Voile'),
  kind('Wing', t.gearWings, 'Aile'),
  kind('Foil', t.gearFoils, 'Foil'),
  kind('Fin', t.gearFins, 'Aileron'),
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
