import type { LazyScreen } from './lazyScreen.tsx';
import type { RouteName } from './routes.ts';

/** What `screens.ts` lists, for features that ask about a screen above them. */
type BuiltScreens = Partial<Record<RouteName, LazyScreen>>;

let built: BuiltScreens = {};

export function offerScreens(screens: BuiltScreens): BuiltScreens {
  built = screens;
  return screens;
}

/** Whether the app has the screen: what leads to an absent one isn't offered. */
export const hasScreen = (name: RouteName): boolean => name in built;

/** Fetches the screen's code before somebody opens it. */
export function prepareScreen(name: RouteName): void {
  built[name]?.fetch().catch(() => {});
}
