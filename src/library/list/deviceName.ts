/** For an activity without a device, the training log gives one of these codes for its source instead. */
const SOURCES = new Map(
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
export const deviceName = (device: string): string => SOURCES.get(device) ?? device;
