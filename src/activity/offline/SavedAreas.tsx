import { Pressable, StyleSheet } from 'react-native';
import { Icon } from '../../app/Icon.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { useColors } from '../../app/theme.tsx';
import { fmtDate } from '../../base/dates.ts';
import { sizeText } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { mapProviderOf } from '../../maps/mapProvider.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { deleteRegion, type OfflineRegion } from './offlineRegions.ts';

interface SavedAreasProps {
  regions: readonly OfflineRegion[];
  /** Whether the map above lets areas be downloaded. */
  canAdd: boolean;
  onShow(region: OfflineRegion): void;
  onDeleted(): void;
}

export function SavedAreas({ regions, canAdd, onShow, onDeleted }: SavedAreasProps) {
  const bytes = regions.reduce((sum, region) => sum + region.bytes, 0);
  return (
    <Stack style={{ marginTop: 14 }}>
      <Row spread>
        <Words as="heading" level={2}>
          {either('Saved areas', 'Zones enregistrées')}
        </Words>
        {regions.length > 0 && (
          <Words as="small" tone="muted">
            {sizeText(bytes)}
          </Words>
        )}
      </Row>
      {!regions.length && (
        <Words as="small" tone="muted">
          {canAdd
            ? either(
                'None yet. Frame an area above and download it.',
                'Aucune pour l’instant. Cadrez une zone ci-dessus et téléchargez-la.',
              )
            : either('None yet.', 'Aucune pour l’instant.')}
        </Words>
      )}
      {regions.map((region) => (
        <RegionCard
          key={region.id}
          region={region}
          onShow={() => onShow(region)}
          onDelete={() => askToDelete(region, onDeleted)}
        />
      ))}
    </Stack>
  );
}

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

interface RegionCardProps {
  region: OfflineRegion;
  onShow(): void;
  onDelete(): void;
}

function RegionCard({ region, onShow, onDelete }: RegionCardProps) {
  const colors = useColors();
  const { name, provider, savedAt, bytes } = region;
  return (
    <Card padding={0} style={styles.card}>
      <Pressable
        role="button"
        onPress={onShow}
        style={({ pressed }) => [styles.text, pressed && styles.pressed]}
      >
        <Words as="strong" lines={1}>
          {name}
        </Words>
        <Words as="small" tone="muted">
          {`${mapProviderOf(provider).label} · ${fmtDate(savedAt)} · ${sizeText(bytes)}`}
        </Words>
      </Pressable>
      <Pressable
        role="button"
        aria-label={either(`Delete ${name}`, `Supprimer ${name}`)}
        onPress={onDelete}
        style={({ pressed }) => [styles.delete, pressed && styles.pressed]}
      >
        <Icon name="delete" size={20} color={colors.warning} />
      </Pressable>
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center' },
  text: { flex: 1, gap: 3, paddingVertical: 12, paddingLeft: 16 },
  delete: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
});
