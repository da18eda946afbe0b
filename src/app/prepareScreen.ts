import type { LazyScreen } from './lazyScreen.tsx';
import type { RouteName } from './routes.ts';

/** What `screens.ts` lists, for features that know of no screen above them. */
type Screens = Record<RouteName, LazyScreen>;

let listed: Partial<Screens> = {};

export function offerScreens(screens: Screens): Screens {
  listed = screens;
  return screens;
}

/** Fetches the screen's code before somebody opens it. */
export function prepareScreen(name: RouteName): void {
  listed[name]?.fetch().catch(() => {});
}
