import type { GpxMetadata } from '../formats/activityGpx.ts';
import type { ActivityRow } from '../store/activityStore.ts';
import { cacheGpxMetrics } from './metricsCache.ts';

const AT_ONCE = 6;

/**
 * Reads the files of listed activities, a few at a time. Those requested last come first, because they are on the
 * screen.
 */
export function createFileReading(onRead: (found: ReadonlyMap<string, GpxMetadata>) => void) {
  let waiting: ActivityRow[] = [];
  let isReading = false;

  async function readAll() {
    isReading = true;
    while (waiting.length) {
      const found = new Map<string, GpxMetadata>();
      for (const row of waiting.splice(0, AT_ONCE)) {
        const metadata = await cacheGpxMetrics(row);
        if (metadata) found.set(row.id, metadata);
      }
      if (found.size) onRead(found);
    }
    isReading = false;
  }

  return {
    read(rows: readonly ActivityRow[]) {
      const ids = new Set(rows.map(({ id }) => id));
      waiting = [...rows, ...waiting.filter(({ id }) => !ids.has(id))];
      if (!isReading) readAll();
    },
    stop() {
      waiting = [];
    },
  };
}
