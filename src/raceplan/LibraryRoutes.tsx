/*
 * Reads the saved routes once, when the component that uses the hook mounts, and shows a given
 * list of them in a modal card. The card doesn't load anything itself: its caller passes the
 * routes from the hook or elsewhere, and decides when the card is on screen.
 */
import { useEffect, useState } from 'react';
import { ScrollView } from 'react-native';
import { ListRow } from '../app/kit/ListRow.tsx';
import { ModalCard } from '../app/kit/ModalCard.tsx';
import { Words } from '../app/kit/Words.tsx';
import { spacing } from '../app/theme.tsx';
import { kilometres, written } from '../base/figures.ts';
import { either } from '../base/language.ts';
import { listLibrary, type RouteLibraryEntry } from '../navigation/routeLibrary.ts';

/** The user's own routes, newest first. Empty until they have been read. */
export function useLibraryRoutes(): readonly RouteLibraryEntry[] {
  const [routes, setRoutes] = useState<readonly RouteLibraryEntry[]>([]);
  useEffect(() => {
    // A failed read leaves the list empty, as if there were no routes. Without the second handler
    // it would be an unhandled rejection.
    listLibrary().then(setRoutes, () => {});
  }, []);
  return routes;
}

interface LibraryRoutesProps {
  routes: readonly RouteLibraryEntry[];
  onPick(route: RouteLibraryEntry): void;
  onClose(): void;
}

/** Lets the user pick one of their own routes. */
export function LibraryRoutes({ routes, onPick, onClose }: LibraryRoutesProps) {
  const title = either('My routes', 'Mes itinéraires');
  return (
    <ModalCard visible label={title} onClose={onClose}>
      <ScrollView contentContainerStyle={{ padding: spacing.medium }}>
        <Words as="heading" level={2}>
          {title}
        </Words>
        {routes.map((route) => (
          <ListRow
            key={route.id}
            icon="route"
            title={route.name}
            detail={`${kilometres(route.distanceMeters)} · ↑ ${written(route.ascentMeters)} m`}
            onPress={() => {
              // Closes first, so that whatever `onClose` resets can't undo what `onPick` sets.
              onClose();
              onPick(route);
            }}
          />
        ))}
      </ScrollView>
    </ModalCard>
  );
}
