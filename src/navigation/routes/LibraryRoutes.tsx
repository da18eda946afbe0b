import { useState } from 'react';
import { askBefore } from '../../app/askBefore.ts';
import { showError } from '../../app/errors.ts';
import { TextDialog } from '../../app/kit/TextDialog.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { ItemButton } from '../ItemButton.tsx';
import { inWorker } from '../inWorker.ts';
import { MapItem, MapList } from '../MapItem.tsx';
import {
  deleteLibraryRoute,
  getLibraryGpx,
  type RouteLibraryEntry,
  renameLibraryRoute,
} from '../routeLibrary.ts';
import { distanceText } from '../routeTexts.ts';
import { useRouteWeather } from './useRouteWeather.ts';

export interface LibraryProps {
  library: readonly RouteLibraryEntry[];
  onLibraryChanged(): void;
  /** Whether a route is being sent to a device. */
  isSending: boolean;
  onSend(entry: RouteLibraryEntry): void;
}

export function LibraryRoutes({
  library,
  onLibraryChanged,
  isSending,
  onSend,
  hasMaps,
}: LibraryProps & { hasMaps: boolean }) {
  const [renaming, setRenaming] = useState<RouteLibraryEntry | null>(null);
  const showWeather = useRouteWeather();
  const change = (job: Promise<void>) => job.catch(showError).then(onLibraryChanged);
  const lineOf = async ({ id }: RouteLibraryEntry) => inWorker('lineOf', await getLibraryGpx(id));
  const askToDelete = ({ id, name }: RouteLibraryEntry) =>
    askBefore(
      id,
      {
        title: either('Delete route', 'Supprimer l’itinéraire'),
        message: either(
          `Delete “${name}” from your library?`,
          `Supprimer « ${name} » de votre bibliothèque ?`,
        ),
        yes: t.delete,
        isDestructive: true,
      },
      (asked) => change(deleteLibraryRoute(asked)),
    );

  if (!library.length) {
    return (
      <Words tone="muted">
        {either(
          'Routes that you import or plan are kept here.',
          'Les itinéraires que vous importez ou planifiez sont conservés ici.',
        )}
      </Words>
    );
  }
  return (
    <>
      <MapList>
        {library.map((entry) => (
          <MapItem
            key={entry.id}
            name={entry.name}
            detail={
              distanceText(entry.distanceMeters) + (entry.ascentMeters ? ` · +${entry.ascentMeters} m` : '')
            }
            points={hasMaps && entry.preview.length > 1 ? entry.preview : []}
          >
            <ItemButton
              label={either('Send…', 'Envoyer…')}
              of={entry.name}
              disabled={isSending}
              onPress={() => onSend(entry)}
            />
            <ItemButton
              label={either('Weather', 'Météo')}
              of={entry.name}
              onPress={() => showWeather(entry.name, lineOf(entry))}
            />
            <ItemButton
              label={either('Rename', 'Renommer')}
              of={entry.name}
              onPress={() => setRenaming(entry)}
            />
            <ItemButton
              tone="alert"
              label={either('Delete', 'Supprimer')}
              of={entry.name}
              onPress={() => askToDelete(entry)}
            />
          </MapItem>
        ))}
      </MapList>
      {renaming && (
        <TextDialog
          title={either('Rename route', 'Renommer l’itinéraire')}
          value={renaming.name}
          onOk={(name) => change(renameLibraryRoute(renaming.id, name))}
          onClose={() => setRenaming(null)}
        />
      )}
    </>
  );
}
