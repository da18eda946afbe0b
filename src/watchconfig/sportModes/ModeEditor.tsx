import { StyleSheet, View } from 'react-native';
import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { EmptyFace, LoadingFace } from '../../app/kit/faces.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import { DisplaysCard } from './DisplaysCard.tsx';
import { jobText } from './jobText.ts';
import { ModeSettingsCard } from './ModeSettingsCard.tsx';
import type { SportModes } from './sportModes.ts';

/** Everything about one sport mode that can be changed; each change goes to the watch at once. */
export function ModeEditor({ modes, position }: { modes: SportModes; position: number }) {
  const { held, job, readError } = useStore(modes);
  const mode = held?.modes[position];
  if (!mode && job) return <LoadingFace text={jobText(job)} />;
  if (!mode)
    return <EmptyFace icon="watch" title={t.sportModesCheckConnection} hint={readError ?? undefined} />;
  const parts = { modes, mode, position };
  return (
    <>
      {/* What was typed or opened for one watch isn't for the next. */}
      <Page key={held.serial} width={1040}>
        <Words as="title" level={2}>
          {mode.settings.name}
        </Words>
        <Row gap={12} style={styles.cards}>
          <View style={styles.card}>
            <ModeSettingsCard {...parts} />
          </View>
          {!held.isLegacy && (
            <View style={styles.card}>
              <DisplaysCard {...parts} />
            </View>
          )}
        </Row>
      </Page>
      {job && (
        <Card padding={12} style={styles.job}>
          <BusyLine text={jobText(job)} />
        </Card>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  cards: { alignItems: 'flex-start' },
  card: { flexGrow: 1, flexShrink: 1, flexBasis: 340, minWidth: 0 },
  // Over the page, wherever it is scrolled to.
  job: { position: 'absolute', bottom: 16, alignSelf: 'center' },
});
