import { useDeferredValue, useState } from 'react';
import { ConnectionsButton } from '../../app/ConnectionsButton.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { EmptyFace, LoadingFace } from '../../app/kit/faces.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Cards } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useAppNavigation } from '../../app/routes.ts';
import { screenTitles } from '../../app/screenTitles.ts';
import { useIsIntervalsConnected } from '../../app/useIsIntervalsConnected.ts';
import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { useToday } from '../../app/useToday.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { reachesWatches } from '../../devices/watch/bleLink.ts';
import { MetricChart } from '../charts/MetricChart.tsx';
import { MorningHrvCard } from '../hrv/MorningHrvCard.tsx';
import { isHrStrapAvailable, isStrapHrvEnabled } from '../hrv/strapHrv.ts';
import { isPolarSleepAvailable } from '../sleep/polarSleep.ts';
import { TroubleCard } from '../TroubleCard.tsx';
import { useFreshFigures } from '../useFreshFigures.ts';
import { HealthTiles } from './HealthTiles.tsx';
import { finishedDays } from './healthDays.ts';
import { createHealthOverview } from './healthOverview.ts';
import { StepsCard } from './StepsCard.tsx';

export function HealthScreen() {
  const [overview] = useState(createHealthOverview);
  const { loading, error, metrics, steps, isFromIntervals } = useStore(overview);
  const today = useToday();
  const isConnected = useIsIntervalsConnected();
  const [hasStrap] = useReadOnFocus(isStrapHrvEnabled, false);
  useFreshFigures(overview.load);

  // The figures don't have to wait until seven charts are drawn.
  const charts = useDeferredValue(metrics);
  const isEmpty = !metrics.length;
  return (
    <Page isWide onRefresh={overview.load} refreshing={loading && !isEmpty}>
      {loading && isEmpty && <LoadingFace />}
      <TroubleCard text={error} onRetry={overview.load} />
      {isPolarSleepAvailable() && <SleepEntry />}
      {hasStrap && isHrStrapAvailable() && <MorningHrvCard />}
      {!loading && isEmpty && !error && <NoData isConnected={isConnected} />}
      <HealthTiles overview={overview} />
      {steps?.days.some((day) => day.steps >= 0) && <StepsCard week={steps} />}
      <Cards>
        {charts.map((metric) => (
          <MetricChart
            key={metric.key}
            label={metric.label}
            unit={metric.unit}
            decimals={metric.decimals}
            series={finishedDays(metric, today)}
          />
        ))}
      </Cards>
      {!isEmpty && (
        <Words as="small" tone="muted">
          {sourceText(isFromIntervals)}
        </Words>
      )}
    </Page>
  );
}

const sourceText = (isFromIntervals: boolean) =>
  isFromIntervals
    ? either(
        'From intervals.icu. If your watch has also counted steps, the larger number is shown.',
        'D’après intervals.icu. Si votre montre a aussi compté des pas, le plus grand nombre s’affiche.',
      )
    : either(
        'From your watch. intervals.icu can add heart rate, HRV and sleep.',
        'D’après votre montre. intervals.icu peut ajouter la fréquence cardiaque, la VFC et le sommeil.',
      );

function SleepEntry() {
  const navigation = useAppNavigation();
  return (
    <Card padding={8} style={{ paddingHorizontal: 16 }}>
      <ListRow
        icon="moon"
        title={screenTitles.Sleep}
        detail={either(
          'HRV and resting heart rate overnight, from a Polar band that you read in the morning.',
          'VFC et FC au repos pendant la nuit, avec un brassard Polar que vous lisez le matin.',
        )}
        onPress={() => navigation.navigate('Sleep')}
      />
    </Card>
  );
}

const NoData = ({ isConnected }: { isConnected: boolean }) => (
  <EmptyFace
    icon="health"
    title={either('No health data yet', 'Aucune donnée de santé pour l’instant')}
    hint={[
      isConnected
        ? either(
            'intervals.icu has no health data of yours. It gets it from the devices that you connect there.',
            'intervals.icu n’a encore aucune de vos données de santé. Il les reçoit des appareils que vous y connectez.',
          )
        : either(
            'Connect intervals.icu for the resting heart rate, HRV, sleep and steps that it gets from your devices.',
            'Connectez intervals.icu pour la FC au repos, la VFC, le sommeil et les pas qu’il reçoit de vos appareils.',
          ),
      reachesWatches() &&
        either(
          'An Ambit3 adds its daily steps, calories and recovery time with each sync.',
          'Une Ambit3 ajoute ses pas, ses calories et son temps de récupération à chaque synchronisation.',
        ),
    ]
      .filter(Boolean)
      .join(' ')}
  >
    {!isConnected && <ConnectionsButton />}
  </EmptyFace>
);
