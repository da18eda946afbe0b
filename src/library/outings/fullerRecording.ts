import { LEAST_LONGER_MS, lengthOf, type Recording } from './sameOuting.ts';

/**
 * Two recordings of one outing, and room for one of them: which tells more?
 *
 *     const here = { ...recordingOf(row), hasTrack: row.gpx_path !== '', hasDeviceFile };
 *     const [fuller] = [here, there].sort(fullerFirst);
 *
 * That they are of one outing is for `sameOuting` to say. A recording that came cut and now comes whole is given its place
 * by `meetRecording`, which goes by the tracks themselves.
 */

/** What is known of a recording where its files needn't be at hand: of a row of the list, or by another phone's word. */
export interface RecordingContent extends Pick<Recording, 'startMs' | 'endMs' | 'distanceM'> {
  hasTrack: boolean;
  /** The device's own file alone tells power and much else. */
  hasDeviceFile: boolean;
}

/** How much longer a recording without the device's file has to be, to tell more all the same. */
const FAR_LONGER = 1.5;

/** For `sort`: 0 where neither tells more, as in doubt. */
export function fullerFirst(one: RecordingContent, other: RecordingContent): number {
  const [length, otherLength] = [lengthOf(one) || 0, lengthOf(other) || 0];
  const byTrack = Number(other.hasTrack) - Number(one.hasTrack);
  const isFarLonger = Math.max(length, otherLength) > FAR_LONGER * Math.min(length, otherLength);
  const byFile = isFarLonger ? 0 : Number(other.hasDeviceFile) - Number(one.hasDeviceFile);
  const byLength = Math.abs(otherLength - length) > LEAST_LONGER_MS ? otherLength - length : 0;
  return byTrack || byFile || byLength;
}
