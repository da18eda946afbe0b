import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Icon } from '../../app/Icon.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { t } from '../../app/texts/texts.ts';
import { textSize, useColors } from '../../app/theme.tsx';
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
  const colors = useColors();
  const bytes = regions.reduce((sum, region) => sum + region.bytes, 0);
  return (
    <View style={styles.list}>
      <View style={styles.heading}>
        <Text role="heading" aria-level={2} style={[styles.title, { color: colors.text }]}>
          {either('Saved areas', 'Zones enregistrées')}
        </Text>
        {regions.length > 0 && (
          <Text style={[styles.detail, { color: colors.mutedText }]}>{sizeText(bytes)}</Text>
        )}
      </View>
      {!regions.length && (
        <Text style={[styles.detail, { color: colors.mutedText }]}>
          {canAdd
            ? either(
                'None yet. Frame an area above and download it.',
                'Aucune pour l’instant. Cadrez une zone ci-dessus et téléchargez-la.',
              )
            : either('None yet.', 'Aucune pour l’instant.')}
        </Text>
      )}
      {regions.map((region) => (
        <RegionCard
          key={region.id}
          region={region}
          onShow={() => onShow(region)}
          onDelete={() => askToDelete(region, onDeleted)}
        />
      ))}
    </View>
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
        <Text numberOfLines={1} style={[styles.name, { color: colors.text }]}>
          {name}
        </Text>
        <Text style={[styles.detail, { color: colors.mutedText }]}>
          {`${mapProviderOf(provider).label} · ${fmtDate(savedAt)} · ${sizeText(bytes)}`}
        </Text>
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
  list: { gap: 10, marginTop: 14 },
  heading: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', gap: 8 },
  title: { fontSize: textSize.heading, fontWeight: '700' },
  card: { flexDirection: 'row', alignItems: 'center' },
  text: { flex: 1, gap: 3, paddingVertical: 12, paddingLeft: 16 },
  name: { fontSize: textSize.bodyLarge, fontWeight: '600' },
  detail: { fontSize: textSize.label },
  delete: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
});
