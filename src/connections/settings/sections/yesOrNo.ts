/*
 * Words a boolean as yes or no through `either`.
 */
import { either } from '../../../base/language.ts';

export const yesOrNo = (value: boolean): string => (value ? either('yes', 'oui') : either('no', 'non'));
