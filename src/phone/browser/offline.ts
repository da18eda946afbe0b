/** Lets the installed app start without a network. Browsers allow that over https and on localhost only. */
export function keepForOffline(): void {
  if (!import.meta.env.PROD || !('serviceWorker' in navigator)) return;
  navigator.serviceWorker.register('/sw.js').catch((error) => console.log('[offline]', error));
}
