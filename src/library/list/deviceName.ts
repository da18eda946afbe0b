/** If an activity names no device, the training log gives its source in these words of its own. */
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

/** The usual name of what recorded an activity; "" if unknown. */
export const deviceName = (device: string): string => WAYS.get(device) ?? device;
