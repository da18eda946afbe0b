import { useEffect, useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import { Section } from '../../../app/kit/Section.tsx';
import { t } from '../../../app/texts/texts.ts';
import { useReadOnFocus } from '../../../app/useReadOnFocus.ts';
import { either } from '../../../base/language.ts';
import { useStore } from '../../../base/store.ts';
import { scaleStatus } from '../../../health/scale/scaleService.ts';
import { getIntervalsIcuCredentials } from '../../../services/intervalsClient.ts';
import { getBdvAccount, RANKING_SERVICE_LABEL } from '../../../services/rankingClient.ts';
import { getRunalyzeApiKey } from '../../../services/runalyzeClient.ts';
import { finishedSignIns, isAuthenticated } from '../../../services/stravaClient.ts';
import { IntervalsDialog } from '../dialogs/IntervalsDialog.tsx';
import { RankingDialog } from '../dialogs/RankingDialog.tsx';
import { RunalyzeDialog } from '../dialogs/RunalyzeDialog.tsx';
import { StravaDialog } from '../dialogs/StravaDialog.tsx';
import { ConnectionRow } from './ConnectionRow.tsx';
import { ScaleRow } from './ScaleRow.tsx';

type Service = 'intervals' | 'bdv' | 'runalyze' | 'strava';

const stateOf = (isConnected: boolean): string =>
  isConnected ? either('connected', 'connecté') : either('not connected', 'non connecté');

/** The outside services with their state, and a dialog for each. */
export function ConnectionsCard({ onLayout }: { onLayout(event: LayoutChangeEvent): void }) {
  const [openDialog, setOpenDialog] = useState<Service | null>(null);
  const [account, setAccount] = useReadOnFocus(getIntervalsIcuCredentials, null);
  const [typedAthlete, setTypedAthlete] = useState('');
  const [ranking, setRanking] = useReadOnFocus(getBdvAccount, null);
  const [runalyzeKey, setRunalyzeKey] = useReadOnFocus(getRunalyzeApiKey, null);
  const [hasStrava, setHasStrava, readStravaAgain] = useReadOnFocus(isAuthenticated, false);
  const { count } = useStore(finishedSignIns());
  useEffect(readStravaAgain, [count]);
  const dialog = (service: Service) => ({
    visible: openDialog === service,
    onClose: () => setOpenDialog(null),
  });

  const athlete = typedAthlete ? ` (${typedAthlete})` : '';
  return (
    <>
      <Section icon="sync" title={t.connectionsSection} onLayout={onLayout}>
        <ConnectionRow
          name={t.intervalsSection}
          connected={account !== null}
          status={account ? stateOf(true) + athlete : stateOf(false)}
          onPress={() => setOpenDialog('intervals')}
        />
        <ConnectionRow
          name={RANKING_SERVICE_LABEL}
          connected={ranking !== null}
          status={ranking ? ranking.name || stateOf(true) : stateOf(false)}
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
          connectLabel={either('Connect', 'Connecter')}
          onPress={() => setOpenDialog('strava')}
        />
        {scaleStatus().available && <ScaleRow />}
      </Section>
      <IntervalsDialog
        {...dialog('intervals')}
        kept={account}
        onKept={setAccount}
        onAthleteTyped={setTypedAthlete}
      />
      <RankingDialog {...dialog('bdv')} kept={ranking} onKept={setRanking} />
      <RunalyzeDialog {...dialog('runalyze')} kept={runalyzeKey} onKept={setRunalyzeKey} />
      <StravaDialog {...dialog('strava')} kept={hasStrava} onKept={setHasStrava} />
    </>
  );
}
