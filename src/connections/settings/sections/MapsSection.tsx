/*
 * Lets the user pick the map provider, go to the download screen and delete the offline maps. The
 * provider comes from its own hook and is changed by setMapProvider, while the cache size is local
 * state, read from the tile cache and set to 0 after deletion. That size drives the summary, the
 * text beside the button and whether the button can be pressed.
 */
import { deleteOfflineMaps } from '../../../activity/offline/offlineRegions.ts';
import { askBefore } from '../../../app/askBefore.ts';
import { Button } from '../../../app/kit/Button.tsx';
import { ChoiceChips } from '../../../app/kit/ChoiceChips.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { useAppNavigation } from '../../../app/routes.ts';
import { t } from '../../../app/texts/texts.ts';
import { useBusy } from '../../../app/useBusy.ts';
import { useReadOnFocus } from '../../../app/useReadOnFocus.ts';
import { sizeText } from '../../../base/figures.ts';
import { either } from '../../../base/language.ts';
import {
  DEFAULT_MAP_PROVIDER,
  MAP_PROVIDER_KEYS,
  mapProviderOf,
  setMapProvider,
  useMapProvider,
} from '../../../maps/mapProvider.ts';
import { getTileCacheSizeBytes } from '../../../maps/tileCache.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';

/**
 * Built once, when the module loads, so the chips get the same array at each render.
 */
const MAP_PROVIDER_OPTIONS = MAP_PROVIDER_KEYS.map((key) => ({
  value: key,
  label: mapProviderOf(key).longLabel,
}));

/**
 * A failed read counts as an empty cache, so the section still works: it shows "none" and the
 * delete button stays disabled. The null in the type is for the caller's starting value; this
 * function doesn't produce it.
 */
const readCacheSize = (): Promise<number | null> => getTileCacheSizeBytes().catch(() => 0);

export function MapsSection(frame: SectionFrame) {
  const navigation = useAppNavigation();
  // Covers the time when the hook has no provider to give, since mapProviderOf and the chips need
  // a key.
  const provider = useMapProvider() ?? DEFAULT_MAP_PROVIDER;
  const [cacheSize, setCacheSize] = useReadOnFocus(readCacheSize, null);
  const [clearing, clear] = useBusy();
  const label = mapProviderOf(provider).label;
  // Null means not read yet and gives "…"; 0 gives "none"; a larger number is formatted by
  // sizeText. The null test must come first, because null is falsy too and would otherwise read as
  // "none".
  const size = cacheSize === null ? '…' : cacheSize ? sizeText(cacheSize) : either('none', 'aucune');

  // The size is set to 0 without measuring again, and only after the deletion has succeeded. If it
  // fails, the old size stays on screen and the button stays enabled for another try.
  const clearNow = () =>
    clear(async () => {
      await deleteOfflineMaps();
      setCacheSize(0);
    }).catch(() => {});
  // clearNow is passed uncalled, to run once the user has agreed. Calling it here would delete the
  // maps before the question is answered.
  const onClear = () =>
    askBefore(
      null,
      {
        title: t.offlineMapClearCache,
        message: either(
          'All downloaded areas are deleted, and maps need a network again.',
          'Toutes les zones téléchargées seront supprimées, et les cartes auront de nouveau besoin d’un réseau.',
        ),
        yes: t.delete,
        isDestructive: true,
      },
      clearNow,
    );
  return (
    <SettingsSection
      title={t.mapsSection}
      icon="route"
      summary={either(`${label} · offline maps: ${size}`, `${label} · cartes hors ligne : ${size}`)}
      {...frame}
    >
      <Words tone="muted">{t.mapsProviderDesc}</Words>
      <ChoiceChips
        label={t.mapsSection}
        choices={MAP_PROVIDER_OPTIONS}
        value={provider}
        onChoose={setMapProvider}
      />
      <Button
        icon="download"
        variant="outline"
        label={either('Download offline maps…', 'Télécharger des cartes hors ligne…')}
        onPress={() => navigation.navigate('OfflineMaps')}
      />
      <Row gap={12}>
        <Words style={{ flex: 1, minWidth: 160 }}>{t.offlineMapCacheSize(size)}</Words>
        <Button
          label={t.offlineMapClearCache}
          variant="outline"
          tone="alert"
          grow={false}
          disabled={!cacheSize}
          loading={clearing}
          onPress={onClear}
        />
      </Row>
    </SettingsSection>
  );
}
