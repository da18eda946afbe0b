import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useDeferredValue, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Card } from '../../app/kit/Card.tsx';
import { EmptyFace, LoadingFace } from '../../app/kit/faces.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useAppNavigation } from '../../app/routes.ts';
import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { useToday } from '../../app/useToday.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { MetricChart } from '../charts/MetricChart.tsx';
import { MorningHrvCard } from '../hrv/MorningHrvCard.tsx';
import { isHrStrapAvailable, isStrapHrvEnabled } from '../hrv/strapHrv.ts';
import { SettingsButton } from '../SettingsButton.tsx';
import { TroubleCard } from '../TroubleCard.tsx';
import { HealthTiles } from './HealthTiles.tsx';
import { createHealthOverview } from './healthOverview.ts';
import { StepsCard } from './StepsCard.tsx';

export function HealthScreen() {
  const [overview] = useState(createHealthOverview);
  const { loading, error, metrics, steps, isFromIntervals } = useStore(overview);
  const today = useToday();
  const [hasStrap] = useReadOnFocus(isStrapHrvEnabled, false);
  // Whoever went to the settings for lack of figures finds them on coming back.
  useFocusEffect(
    useCallback(() => {
      if (today !== overview.get().day || !overview.get().metrics.length) overview.load();
    }, [overview, today]),
  );

  // The figures needn't wait until seven charts are drawn.
  const charts = useDeferredValue(metrics);
  const isEmpty = !metrics.length;
  return (
    <Page width={960} onRefresh={overview.load} refreshing={loading && !isEmpty}>
      {loading && isEmpty && <LoadingFace />}
      <TroubleCard text={error} />
      <SleepEntry />
      {hasStrap && isHrStrapAvailable() && <MorningHrvCard />}
      {!loading && isEmpty && !error && <NoData />}
      <HealthTiles overview={overview} />
      {steps?.days.some((day) => day.steps >= 0) && <StepsCard week={steps} />}
      <Row gap={12}>
        {charts.map(({ key, ...metric }) => (
          <View key={key} style={styles.chart}>
            <MetricChart {...metric} />
          </View>
        ))}
      </Row>
      {!isEmpty && (
        <Words as="small" tone="muted">
          {isFromIntervals
            ? either(
                'From intervals.icu; what your watch counted goes before it.',
                'D’après intervals.icu ; ce que votre montre a compté passe avant.',
              )
            : either(
                'From your watch. Connect intervals.icu for heart rate, HRV and sleep.',
                'D’après votre montre. Connectez intervals.icu pour la fréquence cardiaque, la VFC et le sommeil.',
              )}
        </Words>
      )}
    </Page>
  );
}

function SleepEntry() {
  const navigation = useAppNavigation();
  return (
    <Card padding={8} style={{ paddingHorizontal: 16 }}>
      <ListRow
        icon="moon"
        title={either('Sleep & Recovery', 'Sommeil et récupération')}
        detail={either(
          'Overnight HRV + resting HR — sleep with just the Polar band, read it in the morning.',
          'VFC nocturne et FC au repos — dormez avec le seul brassard Polar, lisez-le au matin.',
        )}
        onPress={() => navigation.navigate('Sleep')}
      />
    </Card>
  );
}

const NoData = () => (
  <EmptyFace
    icon="health"
    title={either('No health data yet.', 'Aucune donnée de santé pour l’instant.')}
    hint={either(
      'Connect intervals.icu — resting HR, HRV, sleep and steps sync from whatever device feeds it. An Ambit3 adds its own daily steps, activity calories and recovery time at each sync.',
      'Connectez intervals.icu : FC au repos, VFC, sommeil et pas y viennent de l’appareil qui l’alimente. Une Ambit3 ajoute ses pas quotidiens, ses calories d’activité et son temps de récupération à chaque synchronisation.',
    )}
  >
    <SettingsButton />
  </EmptyFace>
);

const styles = StyleSheet.create({
  // Two in a row where there is room.
  chart: { flexGrow: 1, flexShrink: 1, flexBasis: 320 },
});
