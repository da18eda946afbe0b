/** Long enough for whoever opens the app for the first time to reach a screen: the download would hold it up. */
const FIRST_SCREENS_MS = 8000;

/** Lets the installed app start without a network. Browsers allow that over https and on localhost only. */
export function keepForOffline(): void {
  if (!import.meta.env.PROD || !('serviceWorker' in navigator)) return;
  const { serviceWorker } = navigator;
  const keep = () => {
    clearTimeout(waiting);
    removeEventListener('visibilitychange', keep);
    serviceWorker.register('/sw.js').catch((error) => console.log('[offline]', error));
  };
  const waiting = setTimeout(keep, FIRST_SCREENS_MS);
  // Whoever leaves earlier may come back without a network.
  addEventListener('visibilitychange', keep);
}
