import { type RouteProp, useRoute } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { ScrollView } from 'react-native';
import { Column, Columns } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import type { RouteParams } from '../../app/routes.ts';
import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { useStore } from '../../base/store.ts';
import { useReadOffWatch } from '../../devices/watch/linkedWatch.ts';
import { takesRoutes } from '../../devices/watch/models.ts';
import type { DeviceInfo } from '../../phone/modules/ambitUsb.ts';
import { listLibrary, type RouteLibraryEntry } from '../routeLibrary.ts';
import { askWhereToSend } from './askWhereToSend.ts';
import { createDeviceSending } from './deviceSending.ts';
import { KeptRoutesCard } from './KeptRoutesCard.tsx';
import { LibraryCard } from './LibraryCard.tsx';
import { RouteDraftCard } from './RouteDraftCard.tsx';
import { createRouteDraft, isUploading } from './routeDraft.ts';
import { createRoutesOnWatch } from './routesOnWatch.ts';
import { useOtherDevices } from './useOtherDevices.ts';

/** Imports routes, and sends them to the watch and to other devices. */
export function RouteScreen() {
  const { params: { send } = {} } = useRoute<RouteProp<RouteParams, 'Route'>>();
  const [{ onWatch, draft, sender }] = useState(() => {
    const onWatch = createRoutesOnWatch();
    return { onWatch, draft: createRouteDraft(onWatch), sender: createDeviceSending() };
  });
  const [library, , readLibrary] = useReadOnFocus(listLibrary, []);
  const isSending = useStore(draft, isUploading);
  const page = useRef<ScrollView>(null);
  const toTop = () => page.current?.scrollTo({ y: 0, animated: false });

  const watch = useReadOffWatch(
    useCallback(
      (linked: DeviceInfo | null) => {
        if (takesRoutes(linked)) onWatch.refresh();
      },
      [onWatch],
    ),
  );
  const hasWatch = takesRoutes(watch);

  useEffect(() => {
    if (send)
      draft.receive(send.name, send.points).then(() => page.current?.scrollTo({ y: 0, animated: false }));
  }, [draft, send]);

  const others = useOtherDevices(sender);
  const ofWatch =
    watch && hasWatch ? [{ name: watch.name, send: () => draft.askToUpload(watch.serial) }] : [];
  const sendFromLibrary = (entry: RouteLibraryEntry) =>
    askWhereToSend(entry.name, [...ofWatch, ...others], async ({ send }) => {
      if (!(await draft.takeFromLibrary(entry))) return;
      toTop();
      send(draft.fullRoute());
    });

  const cardProps = { library, onLibraryChanged: readLibrary, isSending, onSend: sendFromLibrary };
  return (
    <Page isWide scrollRef={page}>
      <Columns>
        <Column>
          <RouteDraftCard
            draft={draft}
            onWatch={onWatch}
            sender={sender}
            others={others}
            hasWatch={hasWatch}
            onPicked={readLibrary}
          />
        </Column>
        <Column>
          {hasWatch ? <KeptRoutesCard {...cardProps} onWatch={onWatch} /> : <LibraryCard {...cardProps} />}
        </Column>
      </Columns>
    </Page>
  );
}
