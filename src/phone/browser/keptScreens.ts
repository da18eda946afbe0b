/** Keeps the stack of open screens as long as the window is open, so that a reload restores it. */

const KEY = 'screens';

interface KeptScreen {
  key: string;
  name: string;
  params?: object;
}

/** The first `count` screens; undefined if they aren't known. */
export function keptScreens(count: number): KeptScreen[] | undefined {
  try {
    const screens: KeptScreen[] = JSON.parse(sessionStorage.getItem(KEY) ?? '[]');
    return screens.length >= count ? screens.slice(0, count) : undefined;
  } catch {
    return undefined;
  }
}

/**
 * After a step back the user may go forward again, so screens beyond the current one stay until others replace them.
 */
export function keepScreens(screens: readonly KeptScreen[]): void {
  const kept = keptScreens(screens.length);
  if (kept?.every(({ key }, at) => key === screens[at]?.key)) return;
  const plain = screens.map(({ key, name, params }) => ({ key, name, params }));
  try {
    sessionStorage.removeItem(KEY);
    sessionStorage.setItem(KEY, JSON.stringify(plain));
  } catch {
    // Without room, or if the browser stores nothing, a reload starts at the first screen.
  }
}
