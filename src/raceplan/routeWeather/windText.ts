/*
 * Looks up the English or French words for the wind's direction relative to the rider.
 */
import { either } from '../../base/language.ts';
import type { WindRelation } from '../engine/wind.ts';

export const windText = (wind: WindRelation): string =>
  ({
    headwind: either('headwind', 'de face'),
    crosswind: either('crosswind', 'de côté'),
    tailwind: either('tailwind', 'dans le dos'),
  })[wind];
