import { watchModel } from './models.ts';

/** English user guides on the makers' sites. */

const guideUrl = (folder: string) =>
  `https://ns.suunto.com/Manuals/${folder}/Userguides/Suunto_${folder}_UserGuide_EN.pdf`;

export const manualUrlFor = (model?: string | null): string =>
  guideUrl(watchModel(model)?.guide ?? 'Ambit3_Peak');

const ETREX_X_GUIDE = 'https://www8.garmin.com/manuals/webhelp/etrex22x_32x/EN-US/eTrex_22x_32x_OM_EN-US.pdf';
const ETREX_GUIDE = 'https://static.garmin.com/pumac/eTrex_10-20x-30x_OM_EN.pdf';

/** `model` is the free text by which the handheld identifies itself. */
export const garminManualUrlFor = (model?: string | null): string =>
  /[23]2x/i.test(model ?? '') ? ETREX_X_GUIDE : ETREX_GUIDE;
