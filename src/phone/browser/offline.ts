/** Enough time to reach a first screen in a newly opened app, which the download would delay. */
const FIRST_SCREENS_MS = 8000;

/** Lets the installed app start without a network. Browsers allow this only over https and on localhost. */
export function keepForOffline(): void {
  if (!import.meta.env.PROD || !('serviceWorker' in navigator)) return;
  const { serviceWorker } = navigator;
  const keep = () => {
    clearTimeout(waiting);
    removeEventListener('visibilitychange', keep);
    serviceWorker.register('/sw.js').catch((error) => console.log('[offline]', error));
  };
  const waiting = setTimeout(keep, FIRST_SCREENS_MS);
  // Somebody who leaves earlier may come back without a network.
  addEventListener('visibilitychange', keep);
}
