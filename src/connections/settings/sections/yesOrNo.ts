import { either } from '../../../app/texts/texts.ts';

export const yesOrNo = (value: boolean): string => (value ? either('yes', 'oui') : either('no', 'non'));
