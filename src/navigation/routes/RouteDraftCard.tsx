import { useMemo, useState } from 'react';
import { useWindowDimensions } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useAppNavigation } from '../../app/routes.ts';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { RouteMap } from '../../maps/RouteMap.tsx';
import { inWorker } from '../inWorker.ts';
import { offRoadText, routeStats } from '../routeTexts.ts';
import { arrivalText, roomText } from './arrivalText.ts';
import { noDestinationText } from './askWhereToSend.ts';
import type { DeviceSender } from './deviceSending.ts';
import { PlannerDialog } from './PlannerDialog.tsx';
import type { PreparedRoute } from './preparedRoute.ts';
import { isUploading, type RouteDraft } from './routeDraft.ts';
import { fittingOnWatch, type RoutesOnWatchList } from './routesOnWatch.ts';
import { SendingStatus } from './SendingStatus.tsx';
import type { OtherDevice } from './useOtherDevices.ts';
import { useRouteWeather } from './useRouteWeather.ts';

interface RouteDraftCardProps {
  draft: RouteDraft;
  onWatch: RoutesOnWatchList;
  sender: DeviceSender;
  others: readonly OtherDevice[];
  hasWatch: boolean;
  /** Called after the user picked a file, which may now be in the library. */
  onPicked(): void;
}

/** Imports a route, shows it, and sends it to a device. */
export function RouteDraftCard({ draft, onWatch, sender, others, hasWatch, onPicked }: RouteDraftCardProps) {
  const { prepared, isPicking } = useStore(draft);
  const busy = useStore(draft, isUploading);
  const [isHelpOpen, setHelpOpen] = useState(false);
  const navigation = useAppNavigation();
  return (
    <Section
      title={t.routeSendSection}
      action={<IconButton icon="info" label={t.routePlannerTitle} onPress={() => setHelpOpen(true)} />}
    >
      <Row>
        <Button
          icon="download"
          label={t.routeIdle}
          loading={isPicking}
          disabled={busy}
          onPress={() => draft.pick().then(onPicked)}
        />
        <Button
          variant="outline"
          label={either('Open the race plan', 'Ouvrir le plan de course')}
          onPress={() => navigation.navigate('RacePlan')}
        />
      </Row>
      {prepared && (
        <>
          <DraftFace prepared={prepared} onWatch={onWatch} hasWatch={hasWatch} />
          {(hasWatch || others.length > 0) && (
            <SendActions {...{ draft, onWatch, sender, others, hasWatch }} />
          )}
          <DraftActions draft={draft} prepared={prepared} />
        </>
      )}
      <UploadStatus draft={draft} />
      {!hasWatch && !others.length && <Words tone="muted">{noDestinationText()}</Words>}
      <PlannerDialog visible={isHelpOpen} onClose={() => setHelpOpen(false)} />
    </Section>
  );
}

/** In a low window, the map is smaller: the status text below it must stay in view. */
const mapHeightIn = (window: number) => Math.min(260, Math.round(window * 0.3));

interface DraftFaceProps {
  prepared: PreparedRoute;
  onWatch: RoutesOnWatchList;
  hasWatch: boolean;
}

/** Shows what the watch will get, as far as that is known. */
function DraftFace({ prepared, onWatch, hasWatch }: DraftFaceProps) {
  const { route, offRoadM } = prepared;
  const held = useStore(onWatch);
  const sent = useMemo(() => fittingOnWatch(prepared, held), [prepared, held]);
  const { height } = useWindowDimensions();
  const notes = [
    sent.pins === sent.allPins && t.routePinsCount(sent.allPins),
    roomText(sent),
    offRoadText(offRoadM),
  ];
  return (
    <>
      <RouteMap points={route.points} pins={hasWatch ? sent.waypoints : []} height={mapHeightIn(height)} />
      <Words as="strong">{route.name}</Words>
      <Words tone="muted">{routeStats(route, route.points.length)}</Words>
      {hasWatch && <Words tone="muted">{notes.filter(Boolean).join(' ')}</Words>}
    </>
  );
}

type SendActionsProps = Omit<RouteDraftCardProps, 'onPicked'>;

function SendActions({ draft, onWatch, sender, others, hasWatch }: SendActionsProps) {
  const { changing } = useStore(onWatch);
  const busy = useStore(draft, isUploading);
  const { sendingTo } = useStore(sender);
  return (
    <>
      <Row>
        {hasWatch && (
          <Button
            icon="upload"
            label={t.routeUploadBtn}
            loading={busy}
            disabled={changing !== null}
            onPress={() => draft.askToUpload()}
          />
        )}
        {others.map(({ device, name, send }) => (
          <Button
            key={device}
            icon="upload"
            label={either(`Send to ${name}`, `Envoyer vers ${name}`)}
            loading={sendingTo === device}
            disabled={sendingTo !== null}
            onPress={() => send(draft.fullRoute())}
          />
        ))}
      </Row>
      <SendingStatus sender={sender} />
    </>
  );
}

function DraftActions({ draft, prepared }: { draft: RouteDraft; prepared: PreparedRoute }) {
  const busy = useStore(draft, isUploading);
  const showWeather = useRouteWeather();
  return (
    <Row>
      <Button
        variant="outline"
        label={either('Weather', 'Météo')}
        disabled={busy}
        onPress={() => showWeather(prepared.route.name, inWorker('lineOf', prepared.source))}
      />
      <Button variant="outline" label={t.routeDiscardBtn} disabled={busy} onPress={draft.discard} />
    </Row>
  );
}

function UploadStatus({ draft }: { draft: RouteDraft }) {
  const { upload } = useStore(draft);
  if (upload.phase === 'waiting') return <StatusLine text={t.watchInUse} />;
  if (upload.phase === 'connecting') return <StatusLine text={t.connecting} />;
  if (upload.phase === 'writing') return <StatusLine text={t.routeWritingMsg} />;
  return upload.phase === 'done' ? <StatusLine text={arrivalText(upload)} /> : null;
}
