import { createQueue } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import { phone } from '../../phone/phone.ts';
import {
  applyLog,
  EMPTY_LOG,
  type GlimraEntry,
  type GlimraFast,
  type GlimraLogAction,
  type GlimraStore,
  glimraLog,
  loggedAt,
  withoutItem,
  withoutLogged,
} from './glimraLog.ts';
import { type ChangeLog, type StoreState, syncGlimraNas } from './glimraSync.ts';

interface DiaryState {
  log: GlimraStore;
  /** False until the stored log has been read for the first time. */
  isOpen: boolean;
  refreshing: boolean;
  /** How the last exchange with the other devices went. Null before the first one. */
  store: StoreState | null;
  /** The last thing that was logged here, which can be undone. */
  last: { action: GlimraLogAction; ts: number } | null;
}

type Edit = Parameters<ChangeLog>[0];

/**
 * The state of the Glimra screen, and everything that it can do. An edit shows at once, and is applied to the log as it
 * is stored at that moment. An edit that couldn't be stored is stored with the next one.
 */
export function createGlimraDiary() {
  const store = createStore<DiaryState>({
    log: EMPTY_LOG,
    isOpen: false,
    refreshing: true,
    store: null,
    last: null,
  });
  const oneAfterTheOther = createQueue();
  const unstored: Edit[] = [];
  const withUnstored = (log: GlimraStore) => unstored.reduce((edited, edit) => edit(edited), log);

  const change: ChangeLog = async (edit) => {
    unstored.push(edit);
    store.set({ log: edit(store.get().log) });
    let count = 0;
    const log = await glimraLog.change((log) => {
      count = unstored.length;
      return withUnstored(log);
    });
    unstored.splice(0, count);
    store.set({ log: withUnstored(log) });
    return log;
  };

  let waiting: Promise<void> | undefined;
  /**
   * A sync that is still waiting for its turn serves everyone who asks in the meantime. An unreachable store takes its
   * time.
   */
  const sync = (readsAll?: boolean) => {
    waiting ??= oneAfterTheOther(async () => {
      waiting = undefined;
      store.set({ store: await syncGlimraNas(change, readsAll) });
    }).catch(() => {});
    return waiting;
  };

  const edit = async (how: Edit) => {
    await change(how).catch(() => {});
    await sync();
  };

  const diary = {
    ...store,
    /** Reads the log and exchanges it with the user's other devices. */
    async load() {
      store.set({ refreshing: true });
      await change((log) => log).catch(() => {});
      store.set({ isOpen: true });
      await sync(true);
      store.set({ refreshing: false });
    },
    async log(action: GlimraLogAction) {
      const ts = phone().clock.now();
      store.set({ last: { action, ts } });
      await edit((log) => applyLog(log, action, ts));
    },
    async undo() {
      const { last } = store.get();
      store.set({ last: null });
      if (last) await edit((log) => withoutLogged(log, last.ts));
    },
    async remove(item: GlimraEntry | GlimraFast) {
      if (loggedAt(item) === store.get().last?.ts) await diary.undo();
      else await edit((log) => withoutItem(log, item));
    },
  };
  return diary;
}

export type GlimraDiary = ReturnType<typeof createGlimraDiary>;
