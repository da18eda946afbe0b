import { fullerFirst, type RecordingContent } from '../../library/outings/fullerRecording.ts';

/** What is known of a recording by another phone's word. */
export interface ToldContent extends RecordingContent {
  /** Size of the track's file; 0 where older versions of the app told of it. */
  trackBytes: number;
}

/** Of the same way, one track tells each second and the heart rate, another one a few places. */
const MUCH_LARGER = 1.25;

/** Which of two recordings of an outing a phone takes that has none of its own. In doubt the one that it has. */
export function tellsMore(one: ToldContent, other: ToldContent): boolean {
  const order = fullerFirst(one, other);
  if (order || one.hasDeviceFile) return order < 0;
  return other.trackBytes > 0 && one.trackBytes > MUCH_LARGER * other.trackBytes;
}
