import { createQueue } from '../base/runs.ts';
import { documents } from '../phone/fileStore.ts';
import { perPhone, phone } from '../phone/phone.ts';
import { compute } from './compute.ts';
import type { RacePlanUi } from './racePlanUi.ts';

/**
 * A route's text takes several megabytes, and plans may share it, so saved answers only name its file. Otherwise each
 * changed answer would write the route again, and listing the saved plans would read all routes.
 */

const FOLDER = `${documents}/race_routes`;
const pathOf = (id: string) => `${FOLDER}/${id}.gpx`;

export type KeptAnswers = Partial<RacePlanUi> & { routeFile?: string };

/** Runs one job at a time. A route mustn't be deleted between writing its file and saving the answers that name it. */
export const inTurn = perPhone(createQueue);

/** The last route written, because most changes to the answers leave the route as it is. */
const written = perPhone(() => ({ gpx: '', name: '' }));

export async function withoutRoute({ gpx, ...answers }: Partial<RacePlanUi>): Promise<KeptAnswers> {
  if (!gpx) return answers;
  if (written().gpx !== gpx) {
    const { name, bytes } = await compute('routeFile', gpx);
    await phone().files.writeBytes(pathOf(name), bytes);
    Object.assign(written(), { gpx, name });
  }
  return { ...answers, routeFile: written().name };
}

/** Rejects when the route's file is gone. */
export async function withRoute({ routeFile, ...answers }: KeptAnswers): Promise<Partial<RacePlanUi>> {
  return routeFile ? { ...answers, gpx: await phone().files.readText(pathOf(routeFile)) } : answers;
}

export async function clearRoutes(isUsed: (routeFile: string) => boolean): Promise<void> {
  const { files } = phone();
  if (!(await files.exists(FOLDER))) return;
  written().gpx = '';
  for (const { name, path } of await files.list(FOLDER)) {
    if (!isUsed(name.replace(/\.gpx$/, ''))) await files.remove(path);
  }
}
