import { messageOf } from '../../app/errors.ts';
import { base64ToBytes } from '../../base/bytes.ts';
import { decode } from '../../watchconfig/sportModes/decode.ts';
import { getDeviceInfo, readCustomModesRaw } from '../watch/connector.ts';
import { isAmbit12 } from '../watch/models.ts';

/** The names of the watch's sport modes by their id, because a log has only the id. Never rejects. */
export async function readCustomModeNames(): Promise<Record<string, string>> {
  const names: Record<string, string> = {};
  try {
    const info = await getDeviceInfo().catch(() => null);
    if (isAmbit12(info)) return names;
    const { exerciseModes } = decode(base64ToBytes(await readCustomModesRaw()));
    for (const { settings } of exerciseModes) {
      if (settings.customModeId !== undefined && settings.name) names[settings.customModeId] = settings.name;
    }
    return names;
  } catch (error) {
    console.log('[sml] could not read the sport-mode names:', messageOf(error));
    return {};
  }
}
