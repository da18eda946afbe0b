/**
 * The SQL condition for a row `a` of the library to be listed. Only one recording of each outing is listed, added up
 * and compared. A recording is listed itself if the one that it gave way to isn't, so that nothing can stay hidden.
 */
export const IN_LIST = `(a.beside = '' OR NOT EXISTS (
  SELECT 1 FROM activities AS shown WHERE shown.id = a.beside AND shown.beside = ''))`;
