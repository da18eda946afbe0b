/** A part of a route, or of the time on it. */
export type Stretch = readonly [from: number, to: number];

/** The stretches where `isSo` is true. Each ends at the next place where it is false, or at the last place. */
export const stretchesWhere = (isSo: readonly boolean[], places: readonly number[]): Stretch[] =>
  isSo.flatMap((is, i): Stretch[] =>
    is && !isSo[i - 1] ? [[places[i]!, places.at(isSo.indexOf(false, i))!]] : [],
  );
