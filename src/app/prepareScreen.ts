import type { LazyScreen } from './lazyScreen.tsx';
import type { RouteName } from './routes.ts';

/** The screens that `screens.ts` lists, for features that can't import a screen above them. */
type Screens = Record<RouteName, LazyScreen>;

let listed: Partial<Screens> = {};

export function offerScreens(screens: Screens): Screens {
  listed = screens;
  return screens;
}

/** Fetches a screen's code before it is opened. */
export function prepareScreen(name: RouteName): void {
  listed[name]?.fetch().catch(() => {});
}
