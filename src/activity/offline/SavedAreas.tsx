/*
 * Shows the downloaded map areas with their provider, date and size, and lets the user open or
 * delete each one. The list comes in through `regions` and is neither kept nor changed here. A
 * deletion passes through a confirmation dialog to `deleteRegion`, and `onDeleted` then tells the
 * parent, which has to pass a new list before the row disappears.
 */
import { IconButton } from '../../app/kit/IconButton.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { fmtDate } from '../../base/dates.ts';
import { sizeText } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { mapProviderOf } from '../../maps/mapProvider.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { deleteRegion, type OfflineRegion } from './offlineRegions.ts';

interface SavedAreasProps {
  regions: readonly OfflineRegion[];
  /** Whether areas of the map above may be downloaded. */
  canAdd: boolean;
  onShow(region: OfflineRegion): void;
  /**
   * Also called when the region was already gone, because `deleteRegion` then resolves with 0
   * instead of rejecting. A cancelled dialog doesn't call it.
   */
  onDeleted(): void;
}

export function SavedAreas({ regions, canAdd, onShow, onDeleted }: SavedAreasProps) {
  // A sum of estimates. A tile shared by two areas counts in both, so the total can be more than
  // the cache really holds.
  const bytes = regions.reduce((sum, region) => sum + region.bytes, 0);
  return (
    <Section
      title={either('Saved areas', 'Zones enregistrées')}
      action={regions.length > 0 && <Words tone="muted">{sizeText(bytes)}</Words>}
    >
      {!regions.length && (
        <Words tone="muted">
          {canAdd
            ? either(
                'None yet. Frame an area above and download it.',
                'Aucune pour l’instant. Cadrez une zone ci-dessus et téléchargez-la.',
              )
            : either('None yet.', 'Aucune pour l’instant.')}
        </Words>
      )}
      {regions.map((region) => (
        <ListRow
          key={region.id}
          title={region.name}
          lines={1}
          detail={`${mapProviderOf(region.provider).label} · ${fmtDate(region.savedAt)} · ${sizeText(region.bytes)}`}
          onPress={() => onShow(region)}
        >
          <IconButton
            icon="delete"
            label={either(`Delete ${region.name}`, `Supprimer ${region.name}`)}
            onPress={() => askToDelete(region, onDeleted)}
          />
        </ListRow>
      ))}
    </Section>
  );
}

/**
 * Nothing is deleted before the user confirms. The name is shown in the question, because several
 * rows have the same delete button.
 */
function askToDelete({ id, name }: OfflineRegion, onDeleted: () => void): void {
  showAlert(
    either('Delete the area', 'Supprimer la zone'),
    either(`Delete “${name}” and its downloaded map?`, `Supprimer « ${name} » et sa carte téléchargée ?`),
    [
      { text: t.cancel, style: 'cancel' },
      {
        text: t.delete,
        style: 'destructive',
        onPress: () => deleteRegion(id).then(onDeleted, () => {}),
      },
    ],
  );
}
