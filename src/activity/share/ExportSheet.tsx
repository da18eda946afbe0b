/*
 * Shows the floating export button and the sheet it opens, both drawn from the state of one
 * `ExportMenu` store. The sheet has two faces: normally the list of actions, and a list of boards
 * once the menu has loaded a choice for the ranking. Presses go straight to the menu's methods,
 * which change the store and so redraw whatever is subscribed to it. Which actions appear depends
 * on the source file's format and on whether the activity has a track and times.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { IconName } from '../../app/Icon.tsx';
import { BottomSheet } from '../../app/kit/BottomSheet.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { cornerRadius, useColors } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { RANKING_SERVICE_LABEL } from '../../services/rankingClient.ts';
import { FloatingButton } from '../map/FloatingButton.tsx';
import { ownForm } from './exportFiles.ts';
import type { ExportMenu } from './exportMenu.ts';

/** A button that floats over the screen and opens the sheet. */
export function ExportButton({ menu, isSmall }: { menu: ExportMenu; isSmall?: boolean }) {
  // Uploads close the sheet before they start, so the dots on this button are what shows that one
  // is running.
  const { isUploading } = useStore(menu);
  return (
    <FloatingButton
      icon="upload"
      label={either('Export / Share', 'Exporter / Partager')}
      isSmall={isSmall}
      busyText={isUploading ? '…' : null}
      onPress={menu.toggle}
    />
  );
}

/**
 * `source` decides the format by its ending. It can be missing although there is a track, so
 * `hasTrack` and `hasTimes` are passed separately.
 */
interface ExportSheetProps {
  menu: ExportMenu;
  source: string | null | undefined;
  hasTrack: boolean;
  /** Tracks from a training log have no times, and no service accepts them. */
  hasTimes: boolean;
  /** Whether the speed-sailing ranking accepts this sport. */
  isForRanking: boolean;
}

/** The ways to share, upload and save an activity and its file. */
export function ExportSheet({ menu, ...activity }: ExportSheetProps) {
  // A pending `choice` keeps the sheet visible by itself and replaces the actions with one row for
  // each board. `menu.close` clears both values, which is why it can serve as the only way to
  // dismiss either face.
  const { isOpen, choice } = useStore(menu);
  return (
    <BottomSheet
      visible={isOpen || !!choice}
      label={either('Export / Share', 'Exporter / Partager')}
      onClose={menu.close}
    >
      {choice ? (
        <>
          <Words as="title" level={2} style={styles.title}>
            {either('Board', 'Support')}
          </Words>
          {choice.supports.map(({ id, name }) => (
            <ExportMenuItem key={id} label={name} onPress={() => menu.sendToBdv(id)} />
          ))}
        </>
      ) : (
        <Actions menu={menu} {...activity} />
      )}
    </BottomSheet>
  );
}

/** Only the actions that are possible for this activity. A pool swim has no track for a GPX file. */
function Actions({ menu, source, hasTrack, hasTimes, isForRanking }: ExportSheetProps) {
  // `rankingBusy` disables the ranking row while the boards load, as the sheet stays open during
  // that time.
  const { rankingBusy, hasRunalyze } = useStore(menu);
  // Null for a GPX source and for none at all. `original` is then null too, which hides both rows
  // for the original file.
  const form = ownForm(source);
  const original = form && either(`Original ${form} file`, `Fichier ${form} d’origine`);
  // Spread into the share row and the save row, so that both have the same words. The detail
  // appears only where the device's own file exists.
  const gpx = {
    label: either('GPX file', 'Fichier GPX'),
    detail: form
      ? either('With the speeds measured by the device', 'Avec les vitesses mesurées par l’appareil')
      : undefined,
  };
  // Built once and placed in one of two spots: at the top of "Send" with the highlight if the
  // ranking accepts the sport, otherwise last under "Others". It is false, and so draws nothing,
  // without a track or when there are neither times nor a device file.
  const ranking = hasTrack && (form || hasTimes) && (
    <ExportMenuItem
      isFirst={isForRanking}
      icon="upload"
      label={either(`Send to ${RANKING_SERVICE_LABEL}`, `Envoyer à ${RANKING_SERVICE_LABEL}`)}
      detail={original ?? gpx.label}
      isBusy={rankingBusy}
      onPress={menu.sendToRanking}
    />
  );
  // The "Send" section needs times or a FIT file. Exactly one of the ranking and Strava rows gets
  // `isFirst`, depending on `isForRanking`.
  return (
    <>
      {(hasTimes || form === 'FIT') && (
        <>
          <ExportSection title={either('Send', 'Envoyer')} />
          {isForRanking && ranking}
          <ExportMenuItem
            isFirst={!isForRanking}
            icon="upload"
            label={t.uploadStrava}
            onPress={menu.uploadToStrava}
          />
          {hasRunalyze && (
            <ExportMenuItem icon="upload" label={t.uploadRunalyze} onPress={menu.uploadToRunalyze} />
          )}
        </>
      )}
      <ExportSection title={either('Share', 'Partager')} />
      {original && <ExportMenuItem icon="upload" label={original} onPress={menu.shareSource} />}
      {hasTrack && <ExportMenuItem icon="upload" {...gpx} onPress={menu.shareGpx} />}
      <ExportSection title={either('Save to Downloads', 'Enregistrer dans Téléchargements')} />
      {original && <ExportMenuItem icon="download" label={original} onPress={menu.saveSource} />}
      {hasTrack && <ExportMenuItem icon="download" {...gpx} onPress={menu.saveGpx} />}
      <ExportSection title={either('Others', 'Autres')} />
      {hasTrack && (
        <ExportMenuItem
          icon="sun"
          label={either('Weather along this track', 'Météo le long de cette trace')}
          onPress={menu.forecastWeather}
        />
      )}
      <ExportMenuItem icon="windsurf" label={t.gearSetForActivity} onPress={menu.pickGear} />
      {!isForRanking && ranking}
    </>
  );
}

const ExportSection = ({ title }: { title: string }) => (
  <Words as="caption" tone="muted" level={2} style={styles.section}>
    {title}
  </Words>
);

interface ExportMenuItemProps {
  label: string;
  icon?: IconName;
  detail?: string;
  /**
   * Highlights the row as the suggested action; it doesn't affect its position.
   */
  isFirst?: boolean;
  isBusy?: boolean;
  onPress(): void;
}

function ExportMenuItem({ label, icon, detail, isFirst, isBusy, onPress }: ExportMenuItemProps) {
  const { primary } = useColors();
  // Appending 1F to a six-digit hex colour sets its opacity to 31/255, about 12%. The theme's
  // `primary` must therefore be in that form, not a colour name or `rgb()`.
  return (
    <View style={isFirst && [styles.first, { backgroundColor: `${primary}1F` }]}>
      <ListRow
        title={label}
        icon={icon}
        iconColor={isFirst ? primary : undefined}
        detail={detail}
        isLink={false}
        disabled={isBusy}
        onPress={onPress}
      >
        {isBusy && <ActivityIndicator size="small" color={primary} />}
      </ListRow>
    </View>
  );
}

/**
 * In `first`, the negative margin widens the background by 8 on each side and the padding moves
 * the content back by 8, so highlighted and plain rows stay aligned.
 */
const styles = StyleSheet.create({
  title: { marginBottom: 8 },
  section: { marginTop: 12, marginBottom: 4 },
  // As wide as the highlight of the row itself.
  first: { marginHorizontal: -8, paddingHorizontal: 8, borderRadius: cornerRadius.small },
});
