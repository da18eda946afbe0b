/**
 * Says that there is a library on this phone. It outlives the library where the browser clears what it keeps: then it
 * tells that there was one.
 */
export interface LibraryMark {
  isSet(): boolean;
  set(): void;
  clear(): void;
}
