/**
 * Of several recordings of an outing, only one counts for whoever lists, adds up or compares activities: the condition for a
 * row `a` of the library. One that stands beside none of the list is in it itself, so that nothing can hide for good.
 */
export const IN_LIST = `(a.beside = '' OR NOT EXISTS (
  SELECT 1 FROM activities AS shown WHERE shown.id = a.beside AND shown.beside = ''))`;
