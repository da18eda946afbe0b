import { spawn } from 'node:child_process';

/** Opens the address in the user's browser, if this computer has a screen. @param {string} address */
export function openInBrowser(address) {
  const opener = openerOf(process.platform);
  if (!opener || process.env.BROWSER === 'none' || process.env.CI) return;
  const [program, ...args] = opener;
  const child = spawn(program, [...args, address], { stdio: 'ignore', detached: true });
  // If that program is missing, the printed address is enough.
  child.once('error', () => {});
  child.unref();
}

/** @param {string} platform @returns {[string, ...string[]] | null} */
function openerOf(platform) {
  if (platform === 'darwin') return ['open'];
  if (platform === 'win32') return ['cmd', '/c', 'start', ''];
  return process.env.DISPLAY || process.env.WAYLAND_DISPLAY ? ['xdg-open'] : null;
}
