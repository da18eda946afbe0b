import { useEffect, useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, Text, View } from 'react-native';
import { Button } from '../../../app/kit/Button.tsx';
import { Section } from '../../../app/kit/Section.tsx';
import { t } from '../../../app/texts/texts.ts';
import { useV3Theme, v3Type } from '../../../app/theme.tsx';
import { useReadOnFocus } from '../../../app/useReadOnFocus.ts';
import { useStore } from '../../../base/store.ts';
import { getIntervalsIcuCredentials } from '../../../services/intervalsClient.ts';
import { getBdvAccount, RANKING_SERVICE_LABEL } from '../../../services/rankingClient.ts';
import { getRunalyzeApiKey } from '../../../services/runalyzeClient.ts';
import { finishedSignIns, isAuthenticated } from '../../../services/stravaClient.ts';
import { IntervalsDialog } from '../dialogs/IntervalsDialog.tsx';
import { RankingDialog } from '../dialogs/RankingDialog.tsx';
import { RunalyzeDialog } from '../dialogs/RunalyzeDialog.tsx';
import { StravaDialog } from '../dialogs/StravaDialog.tsx';

type Service = 'intervals' | 'bdv' | 'runalyze' | 'strava';

const stateOf = (isConnected: boolean): string => (isConnected ? 'connected' : 'not connected');

/** The outside services with their state, and the dialog of the one that is open. */
export function ConnectionsCard({ onLayout }: { onLayout(event: LayoutChangeEvent): void }) {
  const [openDialog, setOpenDialog] = useState<Service | null>(null);
  const [account, setAccount] = useReadOnFocus(getIntervalsIcuCredentials, null);
  const [typedAthlete, setTypedAthlete] = useState('');
  const [ranking, setRanking] = useReadOnFocus(getBdvAccount, null);
  const [runalyzeKey, setRunalyzeKey] = useReadOnFocus(getRunalyzeApiKey, null);
  const [hasStrava, setHasStrava, readStravaAgain] = useReadOnFocus(isAuthenticated, false);
  const { count } = useStore(finishedSignIns);
  useEffect(readStravaAgain, [count]);
  const close = () => setOpenDialog(null);

  const athlete = typedAthlete ? ` (athlete ${typedAthlete})` : '';
  return (
    <>
      <Section
        icon="sync"
        title={t.connectionsSection}
        description="Pour ne pas interférer avec les applis officielles Garmin, la connexion ne se fait qu'au moyen du câble de la montre."
        onLayout={onLayout}
      >
        <ConnectionRow
          name={t.intervalsSection}
          connected={account !== null}
          status={account ? `connected${athlete}` : 'not connected'}
          onPress={() => setOpenDialog('intervals')}
        />
        <ConnectionRow
          name={RANKING_SERVICE_LABEL}
          connected={ranking !== null}
          status={ranking ? ranking.name || `IDuser ${ranking.idUser}` : 'not connected'}
          onPress={() => setOpenDialog('bdv')}
        />
        <ConnectionRow
          name={t.runalyzeSection}
          connected={runalyzeKey !== null}
          status={stateOf(runalyzeKey !== null)}
          onPress={() => setOpenDialog('runalyze')}
        />
        <ConnectionRow
          name={t.stravaSection}
          connected={hasStrava}
          status={stateOf(hasStrava)}
          connectLabel="Connecter"
          onPress={() => setOpenDialog('strava')}
        />
      </Section>
      <IntervalsDialog
        visible={openDialog === 'intervals'}
        onClose={close}
        account={account}
        onAccount={setAccount}
        onAthleteTyped={setTypedAthlete}
      />
      <RankingDialog
        visible={openDialog === 'bdv'}
        onClose={close}
        account={ranking}
        onAccount={setRanking}
      />
      <RunalyzeDialog
        visible={openDialog === 'runalyze'}
        onClose={close}
        storedKey={runalyzeKey}
        onStoredKey={setRunalyzeKey}
      />
      <StravaDialog
        visible={openDialog === 'strava'}
        onClose={close}
        signedIn={hasStrava}
        onSignedIn={setHasStrava}
      />
    </>
  );
}

interface ConnectionRowProps {
  name: string;
  status: string;
  connected: boolean;
  connectLabel?: string;
  onPress(): void;
}

function ConnectionRow(props: ConnectionRowProps) {
  const { name, status, connected, connectLabel = 'Configurer', onPress } = props;
  const colors = useV3Theme();
  return (
    <View style={styles.row}>
      <View style={[styles.dot, { backgroundColor: connected ? colors.success : colors.mutedText }]} />
      <Text numberOfLines={1} style={[styles.name, { color: colors.text }]}>
        {name}
        <Text style={{ color: colors.mutedText }}> · {status}</Text>
      </Text>
      <Button
        label={connected ? 'Gérer' : connectLabel}
        accessibilityLabel={`${connected ? 'Gérer' : connectLabel} ${name}`}
        variant="outline"
        grow={false}
        style={styles.action}
        onPress={onPress}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  // Where the page is zoomed in, the button goes below rather than cut the name.
  name: { flexGrow: 1, flexShrink: 1, flexBasis: 110, fontSize: v3Type.body },
  // On a narrow phone the state needs the room.
  action: { paddingHorizontal: 12 },
});
