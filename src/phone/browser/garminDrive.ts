import type { GarminModule, GarminVolume } from '../modules/garmin.ts';
import { CodedError } from '../nativeModules.ts';
import type { DeviceDrives, OpenDrive } from './deviceDrives.ts';
import { namesOnDrive, readDriveFile, writeDriveFile } from './driveFolder.ts';
import { texts } from './texts.ts';

const GPX_FOLDER = 'Garmin/GPX';
const decoder = new TextDecoder();

/** A Garmin device whose drive the person has opened, with its cards. */
export function garminDrive(drives: DeviceDrives): Omit<GarminModule, 'on'> {
  const volumes = () => drives.plugged('garmin', 'card');
  const volume = async (index: number): Promise<OpenDrive> => {
    const found = (await volumes())[index];
    if (!found) throw new CodedError('GARMIN_NOT_FOUND', texts.driveGone);
    return found;
  };
  const read = async (index: number, path: string) => {
    const bytes = await readDriveFile((await volume(index)).folder, path);
    if (!bytes) throw new CodedError('GARMIN_NO_FILE', `${path}?`);
    return decoder.decode(bytes);
  };
  const isDevice = ({ kind }: OpenDrive) => kind === 'garmin';

  return {
    async connect() {
      const found = await volumes();
      if (!found.some(isDevice)) throw new CodedError('GARMIN_NOT_FOUND', texts.driveGone);
      return {
        volumes: await Promise.all(found.map(describe)),
        hasSdCard: found.some((drive) => !isDevice(drive)),
      };
    },
    listActivityFiles: async (index) => {
      const drive = await volume(index);
      return isDevice(drive) ? namesOnDrive(drive.folder, await activityPath(drive)) : [];
    },
    readActivityFile: async (index, name) =>
      read(index, `${await activityPath(await volume(index))}/${name}`),
    listGpxDirFiles: async (index) => namesOnDrive((await volume(index)).folder, GPX_FOLDER),
    readGpxDirFile: (index, name) => read(index, `${GPX_FOLDER}/${name}`),
    async writeGpxToSdCard(index, name, gpx) {
      const drive = await volume(index);
      if (isDevice(drive)) throw new CodedError('GARMIN_NO_CARD', texts.noCard);
      if (/[\\/:*?"<>|]/.test(name)) throw new CodedError('GARMIN_BAD_NAME', name);
      await writeDriveFile(drive.folder, `${GPX_FOLDER}/${name}`, new TextEncoder().encode(gpx));
    },
  };
}

/** Where the device puts its tracks: older ones lay them into the folder of all GPX files. */
const activityPath = async ({ folder }: OpenDrive): Promise<string> =>
  (await namesOnDrive(folder, GPX_FOLDER)).includes('Archive') ? `${GPX_FOLDER}/Archive` : GPX_FOLDER;

async function describe(drive: OpenDrive, volumeIndex: number): Promise<GarminVolume> {
  const bytes = drive.kind === 'garmin' && (await readDriveFile(drive.folder, 'Garmin/GarminDevice.xml'));
  if (!bytes) {
    return { volumeIndex, hasGarminDeviceXml: false, activityPath: '', model: '', firmwareVersion: '' };
  }
  const page = new DOMParser().parseFromString(decoder.decode(bytes), 'application/xml');
  const told = (name: string) =>
    page.getElementsByTagName('Model')[0]?.getElementsByTagName(name)[0]?.textContent;
  const version = Number(told('SoftwareVersion'));
  return {
    volumeIndex,
    hasGarminDeviceXml: true,
    activityPath: await activityPath(drive),
    model: told('Description')?.trim() ?? '',
    // Told in hundredths.
    firmwareVersion: version ? (version / 100).toFixed(2) : '',
  };
}
