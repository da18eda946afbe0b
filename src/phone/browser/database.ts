import type { Database, OpenDatabase, SqlRow } from '../database.ts';
import { phone } from '../phone.ts';
import type { Order, Report } from './databaseWorker.ts';
import { showOwnAlert } from './dialogs.ts';
import { privateRoot } from './privateRoot.ts';
import { fullStorage, showDataCleared, showStorageTrouble } from './storageTrouble.ts';
import { texts } from './texts.ts';
import { untilItWorks } from './untilItWorks.ts';

interface Waiting {
  resolve(rows: SqlRow[]): void;
  reject(error: Error): void;
}

type OrderPart<T = Order> = T extends Order ? Omit<T, 'id' | 'name' | 'isKept'> : never;

/** Runs SQLite in a worker of its own, on the browser's private file system. */
export function browserDatabase(): OpenDatabase {
  const waiting = new Map<number, Waiting>();
  let worker: Worker | undefined;
  let orders = 0;
  let isHeldHere = false;
  /** Set when another tab has had the databases meanwhile: it may have changed what this one shows. */
  let isOutdated = false;

  const start = () => {
    const started = new Worker(new URL('./databaseWorker.ts', import.meta.url), { type: 'module' });
    started.onmessage = ({ data }: MessageEvent<Report>) => receive(data);
    started.onerror = () => {
      for (const { reject } of waiting.values()) reject(new Error(texts.databaseFailed));
      waiting.clear();
      started.terminate();
      worker = undefined;
    };
    return started;
  };

  // Safari keeps a page that was left, in case the user steps back to it. Its worker would continue to hold the
  // databases.
  addEventListener('pagehide', ({ persisted }) => {
    if (persisted) worker?.terminate();
  });
  addEventListener('pageshow', ({ persisted }) => {
    if (persisted) location.reload();
  });

  const ask = (name: string, order: OrderPart): Promise<SqlRow[]> =>
    new Promise((resolve, reject) => {
      const id = ++orders;
      waiting.set(id, { resolve, reject });
      worker ??= start();
      privateRoot().then((root) => {
        // If the worker has died meanwhile, the order has already failed.
        if (waiting.has(id)) worker?.postMessage({ id, name, isKept: root !== null, ...order });
      });
    });

  const receive = (report: Report) => {
    if ('holder' in report) {
      const take = () => worker?.postMessage('take');
      if (report.holder === 'other' && isChosenHere()) {
        keepChoice(false);
        take();
      } else showHolder(report.holder, take);
      isOutdated ||= isHeldHere && report.holder === 'other';
      isHeldHere = report.holder === 'own';
      if (isHeldHere && !isOutdated) keepChoice(false);
      return reloadOutdated();
    }
    if ('damaged' in report) return reportDamage(report.damaged);
    if ('gone' in report) return showDataCleared();
    if ('trouble' in report) return showStorageTrouble('library', report.trouble);
    const asked = waiting.get(report.id);
    waiting.delete(report.id);
    if ('rows' in report) asked?.resolve(report.rows);
    else asked?.reject(report.isFull ? fullStorage() : new Error(report.failure));
    reloadOutdated();
  };

  /** Reloads the whole app once every order that waited for the databases is done. */
  const reloadOutdated = () => {
    if (isHeldHere && isOutdated && !waiting.size) location.reload();
  };

  return async (name) => {
    // The worker itself may fail to start.
    await untilItWorks(
      () => ask(name, { sql: 'SELECT 1' }),
      (failure) => showStorageTrouble('library', failure ? 'shut' : null),
    );
    const database: Database = {
      run: <Row>(sql: string, values?: Parameters<Database['run']>[1]) =>
        ask(name, { sql, values }) as Promise<Row[]>,
      async all(statements) {
        await ask(name, { statements });
      },
    };
    return database;
  };
}

const CHOSEN = 'libraryChosenHere';

/**
 * Remembers that the user wants the library in this tab. While the tab reloads for it, the other tab gets the databases
 * for a moment. This one then takes them back, once and without asking.
 */
function keepChoice(isChosen: boolean): void {
  try {
    if (isChosen) sessionStorage.setItem(CHOSEN, 'yes');
    else sessionStorage.removeItem(CHOSEN);
  } catch {
    // Without this note, the user is asked again.
  }
}

function isChosenHere(): boolean {
  try {
    return sessionStorage.getItem(CHOSEN) !== null;
  } catch {
    return false;
  }
}

let closeNotice: (() => void) | undefined;

function showHolder(holder: 'other' | 'own', take: () => void) {
  if (holder === 'own') {
    closeNotice?.();
    closeNotice = undefined;
    return;
  }
  closeNotice ??= showOwnAlert({
    title: texts.elsewhereTitle,
    message: texts.elsewhere,
    dismissable: false,
    buttons: [
      {
        text: texts.useHere,
        onPress() {
          closeNotice = undefined;
          keepChoice(true);
          take();
        },
      },
    ],
  });
}

function reportDamage({ name, copy, rows, wasInUse }: Extract<Report, { damaged: object }>['damaged']) {
  // Open screens may have lost their tables.
  const goOn = () => {
    if (wasInUse) location.reload();
  };
  const save = () => phone().fileDialogs.saveFileAs(copy, `damaged-${name}`, 'application/vnd.sqlite3');
  showOwnAlert({
    title: texts.damagedTitle,
    message: texts.damaged(rows),
    dismissable: false,
    buttons: [
      {
        text: texts.saveCopy,
        onPress: () =>
          save()
            .catch(() => {})
            .finally(goOn),
      },
      { text: texts.ok, onPress: goOn },
    ],
  });
}
