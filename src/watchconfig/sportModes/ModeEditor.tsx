import { StyleSheet } from 'react-native';
import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { EmptyFace, LoadingFace } from '../../app/kit/faces.tsx';
import { Column, Columns } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import { DisplaysCard } from './DisplaysCard.tsx';
import { jobText } from './jobText.ts';
import { ModeSettingsCard } from './ModeSettingsCard.tsx';
import type { SportModes } from './sportModes.ts';

/** Everything about one sport mode that can be changed. Each change is written to the watch at once. */
export function ModeEditor({ modes, position }: { modes: SportModes; position: number }) {
  const { held, job, readError } = useStore(modes);
  const mode = held?.modes[position];
  if (!mode && job) return <LoadingFace text={jobText(job)} />;
  if (!mode)
    return <EmptyFace icon="watch" title={t.sportModesCheckConnection} hint={readError ?? undefined} />;
  const parts = { modes, mode, position };
  return (
    <>
      {/* The key discards what was typed or opened for another watch. */}
      <Page key={held.serial} isWide>
        <Words as="title" level={2}>
          {mode.settings.name}
        </Words>
        <Columns>
          <Column>
            <ModeSettingsCard {...parts} />
          </Column>
          {!held.isLegacy && (
            <Column>
              <DisplaysCard {...parts} />
            </Column>
          )}
        </Columns>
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
  // Stays visible over the page, wherever that is scrolled to.
  job: { position: 'absolute', bottom: 16, alignSelf: 'center' },
});
