/** Identifies a mode in a list. Names needn't be unique, so the position distinguishes modes with the same name. */
export interface ModeRef {
  name: string;
  position?: number;
}

/** Returns the position of the mode, or -1. If the list has changed since, the first mode with the name counts. */
export const findMode = (names: readonly (string | undefined)[], { name, position = -1 }: ModeRef): number =>
  names[position] === name ? position : names.indexOf(name);
