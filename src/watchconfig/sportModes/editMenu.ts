/*
 * Plans changes to the sport modes purely as new trees; writing them to the watch is left to the
 * caller. Two lists are involved: exercise_modes holds the modes themselves, and sport_modes holds
 * the menu entries, which point to modes by position. Every operation that adds or removes
 * something therefore has to keep these positions right. Requests are checked against the limits
 * of the watch's variant, and a refusal is thrown as a LimitError, so the caller never gets half
 * an edit.
 */
import { either } from '../../base/language.ts';
import { phone } from '../../phone/phone.ts';
import { SENSORS } from './activityDefaults.ts';
import { counts, isMultisport, modeNames, multisportsWith } from './menuSummary.ts';
import { findMode, type ModeRef } from './modeRef.ts';
import { NEW_MODE_DISPLAYS, newModeSettings } from './newMode.ts';
import type { CustomModesTree, SportModeNode } from './tree.ts';
import { rowOf, SPORT_MODE_ROWS, type VariantLimits, variantLimits } from './variants.ts';

/**
 * Creates and deletes sport modes. Each operation returns the trees to write one after the other, the last of which is
 * the result. It doesn't change the tree that it was given, and refuses what the watch has no room for.
 */

/** An edit that the watch can't accept. The message is for the user. */
export class LimitError extends Error {}

/** Refusals that no screen can cause are only in English. */
function refuse(english: string, french = english): never {
  // Because the return type is `never`, the compiler knows that code after a call isn't reached.
  // That is why functions below may end with a refusal instead of a return, and why `defaults`
  // counts as present after its check.
  throw new LimitError(either(english, french));
}

interface EditOptions {
  /** The watch's codename. */
  variant?: string;
  /** Seconds since the epoch. */
  now?: number;
}

interface CreateOptions extends EditOptions {
  accelerometer?: boolean;
  /** When the menu entry was created, in seconds. */
  linkNow?: number;
}

const { defaultVariant, multisportActivities, activityDefaults } = SPORT_MODE_ROWS;

/**
 * The clock counts in milliseconds, the tree in whole seconds.
 */
const currentSeconds = () => Math.floor(phone().clock.now() / 1000);

/** Follows the steps in which the watch fills its own menu: the mode, its screens, the entry that opens it. */
export function createSportMode(
  tree: CustomModesTree,
  name: string,
  activityId: number,
  {
    variant = defaultVariant,
    accelerometer = false,
    now = currentSeconds(),
    linkNow = now + 4,
  }: CreateOptions = {},
): CustomModesTree[] {
  const limits = variantLimits(variant);
  // The check for room comes first, so on a full watch the user hears about that before anything
  // about the name.
  checkRoom(tree, limits);
  if (!name) refuse('A sport mode needs a name.', 'Un mode sport a besoin d’un nom.');
  checkLength(name, limits);
  if (modeNames(tree).includes(name)) {
    refuse(
      `A sport mode named ${quoted(name)} already exists.`,
      `Il existe déjà un mode sport nommé ${quoted(name)}.`,
    );
  }
  // These activities are reserved for entries with several legs, which createMultisport makes.
  if (multisportActivities.includes(activityId)) {
    refuse(`activity ${activityId} is a multisport container - use create-multisport`);
  }
  const defaults = rowOf(activityDefaults, variant)[activityId];
  if (!defaults) refuse(`activity ${activityId} has no defaults for variant ${variant}`);

  const settings = newModeSettings(name, activityId, freeModeId(tree), defaults);
  // Adds the bit to those that are already set by the defaults of the activity.
  if (accelerometer) settings.UseHw |= SENSORS.accelerometer;
  // Every state is a deep copy of the one before. With a shared tree, later pushes would also show
  // up in the earlier states, and all three writes would be the same.
  const withMode = structuredClone(tree);
  withMode.exercise_modes.push({
    Settings: settings,
    Displays: [],
    Rules: [],
    AppMeta: { Timestamp1: now, Timestamp2: 0 },
  });
  const withScreens = structuredClone(withMode);
  const made = withScreens.exercise_modes.at(-1)!;
  // The clone keeps the shared template screens apart from this tree, so a later edit of the new
  // mode can't leak into the next one made.
  made.Displays = structuredClone([...NEW_MODE_DISPLAYS]);
  made.AppMeta = { Timestamp1: now, Timestamp2: now + 2 };
  const withEntry = structuredClone(withScreens);
  // The new mode was appended, so its position equals the old number of modes: 3 in a tree that
  // had three.
  withEntry.sport_modes.push({
    Name: name,
    ActivityID: activityId,
    Exercises: [tree.exercise_modes.length],
    Order: freeOrder(tree),
    AppMeta: Math.floor(linkNow),
  });
  return [withMode, withScreens, withEntry];
}

/**
 * Adds only a menu entry, since the legs are modes that exist already. One state is therefore
 * enough.
 */
export function createMultisport(
  tree: CustomModesTree,
  name: string,
  activityId: number,
  legs: readonly ModeRef[],
  { variant = defaultVariant, now = currentSeconds() }: EditOptions = {},
): CustomModesTree[] {
  const limits = variantLimits(variant);
  const { multi } = counts(tree);
  const { maxMultisportModes, supportsMultisportModes } = limits;
  if (!supportsMultisportModes) {
    refuse('This watch has no multisport modes.', 'Cette montre n’a pas de modes multisport.');
  }
  // A multisport mode has to fit twice: within its own maximum here, and within the total for all
  // modes in checkRoom.
  if (multi >= maxMultisportModes) {
    refuse(
      `The watch holds ${maxMultisportModes} multisport modes at most: delete one first.`,
      `La montre contient ${maxMultisportModes} modes multisport au plus : supprimez-en un d’abord.`,
    );
  }
  checkRoom(tree, limits);
  if (!multisportActivities.includes(activityId)) {
    const kinds = `${multisportActivities.join(', ')} (Multisport, Triathlon, Adventure racing)`;
    refuse(`activity ${activityId} cannot hold several sports; pick one of ${kinds}`);
  }
  if (!name) refuse('A multisport mode needs a name.', 'Un mode multisport a besoin d’un nom.');
  checkLength(name, limits);
  // Compares with all menu entries, so neither a single mode nor another multisport mode may have
  // the name.
  checkFree(name, tree.sport_modes);

  const edited = structuredClone(tree);
  edited.sport_modes.push({
    Name: name,
    ActivityID: activityId,
    Exercises: legIndexes(tree, legs, limits),
    Order: freeOrder(tree),
    AppMeta: now,
  });
  return [edited];
}

export function deleteSportMode(tree: CustomModesTree, mode: ModeRef): CustomModesTree[] {
  const deleted = exerciseIndex(tree, mode);
  // Must come before the deletion. It guarantees that no multisport entry still has the deleted
  // mode as a leg when the positions are shifted below.
  const owners = multisportsWith(tree, deleted);
  if (owners.length) {
    const [name, names] = [quoted(mode.name), owners.join(', ')];
    refuse(
      `${name} is part of ${names}: delete or change that multisport mode first.`,
      `${name} fait partie de ${names} : supprimez ou modifiez d’abord ce mode multisport.`,
    );
  }
  const edited = structuredClone(tree);
  edited.exercise_modes.splice(deleted, 1);
  // Removes the menu entry that opens just this mode. Multisport entries have several legs and
  // stay.
  edited.sport_modes = edited.sport_modes.filter(
    ({ Exercises }) => Exercises.length !== 1 || Exercises[0] !== deleted,
  );
  // Taking out a mode moves all later ones up by one, so legs behind it have to follow. After mode
  // 1 is deleted, [0, 2] becomes [0, 1]. Without this, the menu would open the wrong modes.
  for (const entry of edited.sport_modes) {
    entry.Exercises = entry.Exercises.map((leg) => (leg > deleted ? leg - 1 : leg));
  }
  return [edited];
}

/**
 * Removes the menu entry alone. The modes that were its legs stay, and no position changes,
 * because nothing points to menu entries by position.
 */
export function deleteMultisport(tree: CustomModesTree, entry: ModeRef): CustomModesTree[] {
  const deleted = entryIndex(tree, entry);
  if (!isMultisport(tree.sport_modes[deleted]!)) {
    refuse(`${quoted(entry.name)} is a single sport mode - use delete`);
  }
  const edited = structuredClone(tree);
  edited.sport_modes.splice(deleted, 1);
  return [edited];
}

/**
 * A field that is left out keeps its present value.
 */
export interface MultisportChanges extends EditOptions {
  newName?: string;
  activityId?: number;
  legs?: readonly ModeRef[];
}

/** Nothing in the app calls this yet. */
export function editMultisport(
  tree: CustomModesTree,
  entry: ModeRef,
  { variant, newName, activityId, legs, now = currentSeconds() }: MultisportChanges,
): CustomModesTree[] {
  const limits = variantLimits(variant);
  const edited = structuredClone(tree);
  const at = entryIndex(tree, entry);
  const changed = edited.sport_modes[at]!;
  if (!isMultisport(changed)) {
    refuse(`${quoted(entry.name)} is a single sport mode, not a multisport mode`);
  }
  if (newName !== undefined) {
    checkLength(newName, limits);
    // The entry itself is left out of the comparison, so a mode can be given the name it already
    // has.
    checkFree(newName, tree.sport_modes.toSpliced(at, 1));
    changed.Name = newName;
  }
  if (activityId !== undefined) {
    if (!multisportActivities.includes(activityId)) {
      refuse(`activity ${activityId} cannot hold several sports`);
    }
    changed.ActivityID = activityId;
  }
  // Replaces the whole list; legs are not merged with the old ones.
  if (legs) changed.Exercises = legIndexes(tree, legs, limits);
  changed.AppMeta = now;
  return [edited];
}

const quoted = (name: string) => either(`“${name}”`, `« ${name} »`);

function checkRoom(tree: CustomModesTree, { maxSportModes }: VariantLimits): void {
  const { used } = counts(tree);
  // The new entry still has to fit, so a watch that holds exactly the maximum is already full.
  if (used < maxSportModes) return;
  refuse(
    `The watch holds ${maxSportModes} sport modes at most, including multisport ones: delete one first.`,
    `La montre contient ${maxSportModes} modes sport au plus, multisport compris : supprimez-en un d’abord.`,
  );
}

/**
 * The limit is in bytes, not letters: 62 times “a” and one “é” make 64. A name of exactly the
 * maximum passes.
 */
function checkLength(name: string, { maxNameLength }: VariantLimits): void {
  if (utf8Length(name) <= maxNameLength) return;
  refuse('This name is too long for the watch.', 'Ce nom est trop long pour la montre.');
}

/** Counts each UTF-16 unit by itself, so a character of two units counts as six bytes. */
export const utf8Length = (text: string): number =>
  text.split('').reduce((sum, unit) => sum + new TextEncoder().encode(unit).length, 0);

function checkFree(name: string, entries: readonly SportModeNode[]): void {
  if (!entries.some(({ Name }) => Name === name)) return;
  refuse(`A mode named ${quoted(name)} already exists.`, `Il existe déjà un mode nommé ${quoted(name)}.`);
}

/**
 * The position in the list of names serves as the position in exercise_modes, so modeNames has to
 * keep one name per mode, in the same order.
 */
function exerciseIndex(tree: CustomModesTree, mode: ModeRef): number {
  const names = modeNames(tree);
  return foundIn(names, mode, 'sport mode', 'mode sport');
}

const entryIndex = ({ sport_modes }: CustomModesTree, entry: ModeRef): number =>
  foundIn(
    sport_modes.map(({ Name }) => Name),
    entry,
    'menu entry',
    'entrée du menu',
  );

/**
 * Turns a missing name into a refusal, so callers can use the result as an index without checking
 * for -1.
 */
function foundIn(names: readonly string[], wanted: ModeRef, english: string, french: string): number {
  const at = findMode(names, wanted);
  if (at >= 0) return at;
  const name = quoted(wanted.name);
  refuse(`The watch has no ${english} named ${name}.`, `La montre n’a pas de ${french} nommé ${name}.`);
}

function legIndexes(
  tree: CustomModesTree,
  legs: readonly ModeRef[],
  { minLegs, maxLegs }: VariantLimits,
): number[] {
  // An unknown leg is refused before the number of legs is looked at. The same mode may appear
  // more than once, and each appearance counts.
  const indexes = legs.map((leg) => exerciseIndex(tree, leg));
  if (indexes.length >= minLegs && indexes.length <= maxLegs) return indexes;
  refuse(
    `A multisport mode takes ${minLegs} to ${maxLegs} sports.`,
    `Un mode multisport comprend ${minLegs} à ${maxLegs} sports.`,
  );
}

/**
 * A mode without settings counts as 0, which blocks nothing because the search starts at 1.
 */
const freeModeId = ({ exercise_modes }: CustomModesTree): number =>
  smallestFree(exercise_modes.map(({ Settings }) => Settings?.CustomModeID ?? 0));

const freeOrder = ({ sport_modes }: CustomModesTree): number =>
  smallestFree(sport_modes.map(({ Order }) => Order ?? 0));

/**
 * Fills gaps first: [1, 2, 4] gives 3, [1, 2, 3] gives 4, and an empty list gives 1.
 */
function smallestFree(taken: readonly number[]): number {
  let free = 1;
  while (taken.includes(free)) free++;
  return free;
}
