/** Where no device is named, the training log tells by which way an activity came, in a word of its own. */
const WAYS = new Map(
  Object.entries({
    UPLOAD: '',
    MANUAL: '',
    OAUTH_CLIENT: '',
    DROPBOX: '',
    STRAVA: 'Strava',
    GARMIN_CONNECT: 'Garmin Connect',
    POLAR: 'Polar',
    SUUNTO: 'Suunto',
    WAHOO: 'Wahoo',
    ZWIFT: 'Zwift',
    ZEPP: 'Zepp',
  }),
);

/** What recorded an activity, as people call it; "" when nobody knows. */
export const deviceName = (device: string): string => WAYS.get(device) ?? device;
