import { useEffect, useState } from 'react';
import { ConnectionsButton } from '../../app/ConnectionsButton.tsx';
import { EmptyFace, LoadingFace } from '../../app/kit/faces.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useIsIntervalsConnected } from '../../app/useIsIntervalsConnected.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { MetricChart } from '../charts/MetricChart.tsx';
import { seriesOf } from '../charts/metricPlot.ts';
import { ScaleSetupModal } from '../scale/ScaleSetupModal.tsx';
import { TroubleCard } from '../TroubleCard.tsx';
import { useFreshFigures } from '../useFreshFigures.ts';
import { LatestWeight } from './LatestWeight.tsx';
import { ScaleCard } from './ScaleCard.tsx';
import { WeighInForm } from './WeighInForm.tsx';
import { WeighInList } from './WeighInList.tsx';
import { WhoCard } from './WhoCard.tsx';
import { createWeightDiary } from './weightDiary.ts';

export function WeightScreen() {
  const [diary] = useState(createWeightDiary);
  const [isSetupOpen, setSetupOpen] = useState(false);
  const series = useStore(diary, (state) => state.series);
  const loading = useStore(diary, (state) => state.loading);
  const error = useStore(diary, (state) => state.error);
  const hasScale = useStore(diary, (state) => state.scale.available);
  useEffect(() => diary.open(), [diary]);
  useFreshFigures(diary.load);

  return (
    <Page onRefresh={diary.load} refreshing={loading && series.length > 0}>
      {hasScale && <ScaleCard diary={diary} onPress={() => setSetupOpen(true)} />}
      <ScaleSetupModal
        visible={isSetupOpen}
        onClose={() => setSetupOpen(false)}
        onChanged={diary.setupChanged}
      />
      <WhoCard diary={diary} />
      <TroubleCard text={error} onRetry={diary.load} />
      {!series.length && (loading ? <LoadingFace /> : !error && <NoWeights />)}
      <LatestWeight series={series} />
      {series.length > 1 && (
        <MetricChart
          label={either('Weight', 'Poids')}
          unit=" kg"
          decimals={1}
          series={seriesOf(series, 'weightKg')}
        />
      )}
      <WeighInForm diary={diary} />
      <WeighInList diary={diary} />
      {series.some(({ source }) => source === 'intervals') && (
        <Words as="small" tone="muted">
          {either(
            'intervals.icu fills in the days without a weigh-in here.',
            'intervals.icu complète les jours sans pesée ici.',
          )}
        </Words>
      )}
    </Page>
  );
}

function NoWeights() {
  const isConnected = useIsIntervalsConnected();
  return (
    <EmptyFace
      icon="weight"
      title={either('No weigh-ins yet', 'Aucune pesée pour l’instant')}
      hint={
        isConnected
          ? either('Add one below.', 'Ajoutez-en une ci-dessous.')
          : either(
              'Add one below, or connect intervals.icu if it knows your weight.',
              'Ajoutez-en une ci-dessous, ou connectez intervals.icu s’il connaît votre poids.',
            )
      }
    >
      {!isConnected && <ConnectionsButton />}
    </EmptyFace>
  );
}
