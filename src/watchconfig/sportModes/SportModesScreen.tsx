import { type RouteProp, useRoute } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import type { RouteParams } from '../../app/routes.ts';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { useReadOffWatch } from '../../devices/watch/linkedWatch.ts';
import { type CreateKind, CreateSheet } from './CreateSheet.tsx';
import { jobText } from './jobText.ts';
import { ModeCard, MultisportCard } from './ModeCards.tsx';
import { ModeEditor } from './ModeEditor.tsx';
import type { SportModesSummary } from './menuSummary.ts';
import type { CustomModes } from './readModes.ts';
import { type SportModes, sportModes } from './sportModes.ts';

/** The list of the watch's sport modes or, with the parameter `mode`, the editor of one mode. */
export function SportModesScreen() {
  const { params } = useRoute<RouteProp<RouteParams, 'SportModes'>>();
  const modes = sportModes();
  useReadOffWatch(modes.catchUp);
  return params?.mode === undefined ? (
    <ModeList modes={modes} />
  ) : (
    <ModeEditor modes={modes} position={params.mode} />
  );
}

function ModeList({ modes }: { modes: SportModes }) {
  const { held } = useStore(modes);
  const [creating, setCreating] = useState<{ kind: CreateKind; held: CustomModes } | null>(null);
  useEffect(() => {
    modes.open();
  }, [modes]);
  return (
    <>
      <Page>
        <HeadCard modes={modes} onCreate={(kind) => held && setCreating({ kind, held })} />
        {held?.modes.map((mode, position) => (
          <ModeCard key={position} modes={modes} mode={mode} position={position} />
        ))}
        {held?.menu?.modes
          .filter(({ multisport }) => multisport)
          .map((entry) => (
            <MultisportCard key={entry.position} modes={modes} entry={entry} />
          ))}
      </Page>
      {creating && <CreateSheet {...creating} modes={modes} onClose={() => setCreating(null)} />}
    </>
  );
}

function HeadCard({ modes, onCreate }: { modes: SportModes; onCreate(kind: CreateKind): void }) {
  const { job, held, readError } = useStore(modes);
  return (
    <Section description={t.sportModesDesc}>
      {job && <BusyLine text={jobText(job)} />}
      {!job && !held && readError !== null && (
        <>
          <Problem text={t.sportModesCheckConnection} />
          {!!readError && <Words tone="muted">{readError}</Words>}
          <Button label={t.sportModesRefreshBtn} icon="sync" onPress={modes.open} />
        </>
      )}
      {held?.menu && <NewModes menu={held.menu} isBusy={job !== null} onCreate={onCreate} />}
    </Section>
  );
}

interface NewModesProps {
  menu: SportModesSummary;
  isBusy: boolean;
  onCreate(kind: CreateKind): void;
}

function NewModes({ menu, isBusy, onCreate }: NewModesProps) {
  const { used, maxUsed, multi, maxMulti } = menu;
  const isFull = used >= maxUsed;
  return (
    <>
      <Words as="small" tone="muted">
        {t.sportModesCounts(used, maxUsed, multi, maxMulti)}
      </Words>
      {isFull && (
        <Words>
          {either(
            'The watch is full. Delete a mode to make a new one.',
            'La montre est pleine. Supprimez un mode pour en créer un autre.',
          )}
        </Words>
      )}
      <Row>
        <Button
          label={t.sportModesCreateBtn}
          disabled={isBusy || isFull}
          onPress={() => onCreate('single')}
        />
        {maxMulti > 0 && (
          <Button
            label={t.sportModesCreateMultiBtn}
            disabled={isBusy || isFull || multi >= maxMulti}
            onPress={() => onCreate('multi')}
          />
        )}
      </Row>
    </>
  );
}
