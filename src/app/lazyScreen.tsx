import { type ComponentType, useEffect, useState } from 'react';
import { either } from '../base/language.ts';
import { LoadingFace } from './kit/faces.tsx';

export type LazyScreen = ComponentType & { fetch(): Promise<void> };

/**
 * A screen whose code is fetched when it is first shown, or earlier with `fetch`. React's own `lazy` would keep the
 * spinner for 300 ms even if the code is already there.
 */
export function lazyScreen(load: () => Promise<ComponentType>): LazyScreen {
  let Loaded: ComponentType | undefined;
  let loading: Promise<void> | undefined;

  const fetch = () => {
    loading ??= load().then(
      (screen) => {
        Loaded = screen;
      },
      (cause) => {
        // The next time the screen is shown, it tries again.
        loading = undefined;
        throw new Error(missingText(), { cause });
      },
    );
    return loading;
  };

  function Screen() {
    const [failure, setFailure] = useState<{ error: unknown }>();
    const [isLoaded, setLoaded] = useState(!!Loaded);
    useEffect(() => {
      if (isLoaded) return;
      fetch().then(
        () => setLoaded(true),
        (error) => setFailure({ error }),
      );
    }, [isLoaded]);
    if (failure) throw failure.error;
    return Loaded ? <Loaded /> : <LoadingFace />;
  }
  return Object.assign(Screen, { fetch });
}

const missingText = () =>
  either(
    'This screen could not be loaded. Check the connection and open it again. If that doesn’t help, close the app and start it again.',
    'Cet écran n’a pas pu être chargé. Vérifiez la connexion et ouvrez-le à nouveau. Si cela ne suffit pas, fermez l’app et relancez-la.',
  );
