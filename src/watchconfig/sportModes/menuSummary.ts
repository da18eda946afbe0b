import type { CustomModesTree } from './tree.ts';
import { variantLimits } from './variants.ts';

/** The watch's menu of sport modes, and how much of it is in use. */
export interface SportModesSummary {
  used: number;
  maxUsed: number;
  multi: number;
  maxMulti: number;
  /** In the watch's order. */
  modes: SportModeSummaryRow[];
}

export interface SportModeSummaryRow {
  /** The entry's position in the region. */
  position: number;
  order: number;
  name: string;
  activityId: number;
  /** With several sports, one after the other. */
  multisport: boolean;
  /** Positions of the exercise modes that it opens. */
  exercises: number[];
  /** The names of a multisport mode's sports. */
  legs: string[];
  /** The multisport modes that a single sport is part of. */
  usedBy: string[];
}

export const isMultisport = ({ Exercises }: { Exercises: readonly number[] }): boolean =>
  Exercises.length > 1;

export function counts({ sport_modes }: CustomModesTree): { used: number; multi: number } {
  return { used: sport_modes.length, multi: sport_modes.filter(isMultisport).length };
}

export function modeNames({ exercise_modes }: CustomModesTree): string[] {
  return exercise_modes.map(({ Settings }) => {
    if (!Settings) throw new Error('One of the sport modes has no settings.');
    return Settings.Name;
  });
}

/** The names of the multisport modes that have the exercise mode among their legs. */
export const multisportsWith = ({ sport_modes }: CustomModesTree, exercise: number): string[] =>
  sport_modes
    .filter((entry) => isMultisport(entry) && entry.Exercises.includes(exercise))
    .map(({ Name }) => Name);

export function summarise(tree: CustomModesTree, variant?: string): SportModesSummary {
  const { maxSportModes, maxMultisportModes } = variantLimits(variant);
  const names = modeNames(tree);
  const modes = tree.sport_modes.map((entry, position): SportModeSummaryRow => {
    const multisport = isMultisport(entry);
    const [exercise = -1] = entry.Exercises;
    return {
      position,
      order: entry.Order ?? 0,
      name: entry.Name,
      activityId: entry.ActivityID,
      multisport,
      exercises: entry.Exercises,
      legs: multisport ? entry.Exercises.map((leg) => names[leg] ?? '') : [],
      usedBy: multisport ? [] : multisportsWith(tree, exercise),
    };
  });
  return {
    ...counts(tree),
    maxUsed: maxSportModes,
    maxMulti: maxMultisportModes,
    modes: modes.sort((a, b) => a.order - b.order),
  };
}
