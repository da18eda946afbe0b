import { bytesToBase64 } from '../../base/bytes.ts';
import { isFileName } from '../../base/fileNames.ts';
import type { GarminModule, GarminVolume } from '../modules/garmin.ts';
import { CodedError } from '../nativeModules.ts';
import { DEVICE_FILE, type DeviceDrives, type OpenDrive } from './deviceDrives.ts';
import { namesOnDrive, readDriveFile, versionOnDrive, writeDriveFile } from './driveFolder.ts';
import { texts } from './texts.ts';

const ROOT = 'Garmin';
const GPX_FOLDER = `${ROOT}/GPX`;
/** The folders in which the various models store what they record. */
const RECORDED = ['GPX', 'GPX/Archive', 'GPX/Current', 'Activities', 'Activity'];
const decoder = new TextDecoder();

/** A Garmin device whose drive the person has opened, with its cards. */
export function garminDrive(drives: DeviceDrives): Omit<GarminModule, 'on'> {
  const volumes = () => drives.plugged('garmin', 'card');
  const volume = async (index: number): Promise<OpenDrive> => {
    const found = (await volumes()).find(({ number }) => number === index);
    if (!found) throw new CodedError('GARMIN_NOT_FOUND', texts.driveGone);
    return found;
  };
  const bytesOf = async (index: number, path: string) => {
    const bytes = await readDriveFile((await volume(index)).folder, path);
    if (!bytes) throw new CodedError('GARMIN_NO_FILE', `${path}?`);
    return bytes;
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
    async listActivityFiles(index) {
      const drive = await volume(index);
      if (!isDevice(drive)) return [];
      const paths: string[] = [];
      for (const folder of RECORDED) {
        const names = await namesOnDrive(drive.folder, `${ROOT}/${folder}`);
        paths.push(...names.filter(isRecording).map((name) => `${folder}/${name}`));
      }
      return paths;
    },
    async readActivityFile(index, path) {
      const bytes = await bytesOf(index, `${ROOT}/${path}`);
      return /\.fit$/i.test(path) ? bytesToBase64(bytes) : decoder.decode(bytes);
    },
    activityFileVersion: async (index, path) =>
      versionOnDrive((await volume(index)).folder, `${ROOT}/${path}`),
    listGpxDirFiles: async (index) => namesOnDrive((await volume(index)).folder, GPX_FOLDER),
    readGpxDirFile: async (index, name) => decoder.decode(await bytesOf(index, `${GPX_FOLDER}/${name}`)),
    async writeGpxToSdCard(index, name, gpx) {
      const drive = await volume(index);
      if (isDevice(drive)) throw new CodedError('GARMIN_NO_CARD', texts.noCard);
      if (!isFileName(name)) throw new CodedError('GARMIN_BAD_NAME', name);
      await writeDriveFile(drive.folder, `${GPX_FOLDER}/${name}`, new TextEncoder().encode(gpx));
    },
  };
}

/** Computers add files of their own, whose names start with a dot. */
const isRecording = (name: string) => /^[^.].*\.(gpx|fit)$/i.test(name);

async function describe(drive: OpenDrive): Promise<GarminVolume> {
  const { number: volumeIndex, holder } = drive;
  const bytes = drive.kind === 'garmin' && (await readDriveFile(drive.folder, DEVICE_FILE));
  if (!bytes) {
    const none = { hasGarminDeviceXml: false, activityPath: '', model: '', firmwareVersion: '' };
    const { name } = drive.folder;
    // The name of a drive's root may be "\\".
    return { ...none, volumeIndex, holder, label: /[\p{L}\d]/u.test(name) ? name : undefined };
  }
  const page = new DOMParser().parseFromString(decoder.decode(bytes), 'application/xml');
  const modelText = (name: string) =>
    page.getElementsByTagName('Model')[0]?.getElementsByTagName(name)[0]?.textContent;
  const version = Number(modelText('SoftwareVersion'));
  return {
    volumeIndex,
    hasGarminDeviceXml: true,
    activityPath: ROOT,
    model: modelText('Description')?.trim() ?? '',
    // The file gives the version in hundredths.
    firmwareVersion: version ? (version / 100).toFixed(2) : '',
  };
}
