/**
 * Records that there is a library on this phone. The mark outlives a library that the browser has cleared, and then
 * shows that there was one.
 */
export interface LibraryMark {
  isSet(): boolean;
  set(): void;
  clear(): void;
}
