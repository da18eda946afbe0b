const guide = (folder: string) =>
  `https://ns.suunto.com/Manuals/${folder}/Userguides/Suunto_${folder}_UserGuide_EN.pdf`;

const PEAK_GUIDE = guide('Ambit3_Peak');

/** English user guides of the watches, by the codename that a watch reports. */
export const MANUAL_URLS: Record<string, string> = {
  Bluebird: guide('Ambit'),
  Duck: guide('Ambit2'),
  Colibri: guide('Ambit2_S'),
  Greentit: guide('Ambit2_R'),
  Emu: PEAK_GUIDE,
  Finch: guide('Ambit3_Sport'),
  Ibisbill: guide('Ambit3_Run'),
  Kaka: guide('Ambit3_Vertical'),
  Jabiru: guide('Traverse'),
  Loon: guide('Traverse_Alpha'),
  Hoopoe: guide('Dedozev'),
};

const ETREX_X_GUIDE = 'https://www8.garmin.com/manuals/webhelp/etrex22x_32x/EN-US/eTrex_22x_32x_OM_EN-US.pdf';
const ETREX_GUIDE = 'https://static.garmin.com/pumac/eTrex_10-20x-30x_OM_EN.pdf';

export const manualUrlFor = (model?: string | null): string =>
  (model && Object.hasOwn(MANUAL_URLS, model) && MANUAL_URLS[model]) || PEAK_GUIDE;

/** `model` is the free text with which the handheld describes itself. */
export const garminManualUrlFor = (model?: string | null): string =>
  /[23]2x/i.test(model ?? '') ? ETREX_X_GUIDE : ETREX_GUIDE;
