/** Of the way, or of the time on it. */
export type Stretch = readonly [from: number, to: number];

/** Those where it is so: each goes on to the next place where it isn't, or to the last one. */
export const stretchesWhere = (isSo: readonly boolean[], places: readonly number[]): Stretch[] =>
  isSo.flatMap((is, i): Stretch[] =>
    is && !isSo[i - 1] ? [[places[i]!, places.at(isSo.indexOf(false, i))!]] : [],
  );
