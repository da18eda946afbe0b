import { createStore } from '../../base/store.ts';
import type { AlertRequest, Dialogs } from '../dialogs.ts';

export interface OpenAlert extends AlertRequest {
  id: number;
}

/** What the phone shows over the app. `DialogHost` draws it, the last alert on top. */
export const shown = createStore<{
  alerts: OpenAlert[];
  toast: { id: number; text: string } | null;
  /** While true, touches have no effect. */
  isCovered: boolean;
}>({ alerts: [], toast: null, isCovered: false });

const TOAST_MS = 2000;
const LONG_TOAST_MS = 3500;

let ids = 0;
const toasts: { id: number; text: string; long: boolean }[] = [];

/** Shows an alert. The returned function closes it without pressing a button. */
export function showOwnAlert(request: AlertRequest): () => void {
  const id = ++ids;
  shown.set({ alerts: [...shown.get().alerts, { ...request, id }] });
  return () => closeAlert(id);
}

export function closeAlert(id: number): void {
  shown.set({ alerts: shown.get().alerts.filter((alert) => alert.id !== id) });
}

const DOUBLE_TAP_MS = 300;
let covered: ReturnType<typeof setTimeout> | undefined;

/** Keeps the second half of a double tap from reaching what has just appeared or was covered until now. */
export function ignoreSecondTap(): void {
  clearTimeout(covered);
  shown.set({ isCovered: true });
  covered = setTimeout(() => shown.set({ isCovered: false }), DOUBLE_TAP_MS);
}

function nextToast() {
  const toast = toasts[0] ?? null;
  shown.set({ toast });
  if (!toast) return;
  setTimeout(
    () => {
      toasts.shift();
      nextToast();
    },
    toast.long ? LONG_TOAST_MS : TOAST_MS,
  );
}

/** Whether an alert already says this: code that runs into a fault may report it after the phone itself has. */
const isOnScreen = ({ message, buttons }: AlertRequest) =>
  !!message &&
  !buttons?.length &&
  shown.get().alerts.some((open) => open.title === message || open.message === message);

export const browserDialogs: Dialogs = {
  alert(request) {
    if (!isOnScreen(request)) showOwnAlert(request);
  },
  toast(text, long = false) {
    toasts.push({ id: ++ids, text, long });
    if (toasts.length === 1) nextToast();
  },
  askBeforeLeaving() {
    const ask = (event: BeforeUnloadEvent) => event.preventDefault();
    window.addEventListener('beforeunload', ask);
    return () => window.removeEventListener('beforeunload', ask);
  },
};
