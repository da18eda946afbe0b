import type { ServedSettings } from '../phone/serviceAddresses.ts';

/** The page that controls the local stand-ins; null while the app uses the real services. */
export const standInsAddress = (() => {
  const served = document.getElementById('served-settings')?.textContent || '{}';
  const address = (JSON.parse(served) as ServedSettings).addresses?.tilesOsm;
  return address && /^http:\/\/127\.0\.0\.1:/.test(address) ? new URL(address).origin : null;
})();
