/**
 * The SQL condition for a row `a` of the library to be listed. Only one recording of each outing is listed and counted.
 * A recording is also listed if the one that should be shown in its place isn't, so that nothing can stay hidden.
 */
export const IN_LIST = `(a.beside = '' OR NOT EXISTS (
  SELECT 1 FROM activities AS shown WHERE shown.id = a.beside AND shown.beside = ''))`;
