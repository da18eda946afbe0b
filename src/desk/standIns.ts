import type { ServedSettings } from '../phone/serviceAddresses.ts';

/** Where the local stand-ins are told what to do; none while the app asks the real services. */
export const standInsAddress = (() => {
  const served = document.getElementById('served-settings')?.textContent || '{}';
  const address = (JSON.parse(served) as ServedSettings).addresses?.tilesOsm;
  return address && /^http:\/\/127\.0\.0\.1:/.test(address) ? new URL(address).origin : null;
})();
