/** Which mode of a list is meant. Names needn't be unique: the position tells namesakes apart. */
export interface ModeRef {
  name: string;
  position?: number;
}

/** The position of the mode; -1 for none. When the list has changed since, the first of the name is taken. */
export const findMode = (names: readonly (string | undefined)[], { name, position = -1 }: ModeRef): number =>
  names[position] === name ? position : names.indexOf(name);
