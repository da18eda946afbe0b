/** The screens that stood on top of each other, kept while the window is open: a reload finds them again. */

const KEY = 'screens';

interface KeptScreen {
  key: string;
  name: string;
  params?: object;
}

/** The first `count` screens; none when they aren't known. */
export function keptScreens(count: number): KeptScreen[] | undefined {
  try {
    const screens: KeptScreen[] = JSON.parse(sessionStorage.getItem(KEY) ?? '[]');
    return screens.length >= count ? screens.slice(0, count) : undefined;
  } catch {
    return undefined;
  }
}

/** Who goes back may go forward again: screens beyond the current ones stay until others take their place. */
export function keepScreens(screens: readonly KeptScreen[]): void {
  const kept = keptScreens(screens.length);
  if (kept?.every(({ key }, at) => key === screens[at]?.key)) return;
  const plain = screens.map(({ key, name, params }) => ({ key, name, params }));
  try {
    sessionStorage.removeItem(KEY);
    sessionStorage.setItem(KEY, JSON.stringify(plain));
  } catch {
    // Without room, or where the browser keeps nothing, a reload begins at the first screen.
  }
}
