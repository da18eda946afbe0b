import { type RouteProp, useFocusEffect, useRoute } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { ScrollView } from 'react-native';
import { Page } from '../../app/kit/Page.tsx';
import type { RouteParams } from '../../app/routes.ts';
import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { useStore } from '../../base/store.ts';
import { listLibrary, type RouteLibraryEntry } from '../routeLibrary.ts';
import { createBikeSending } from './bikeSending.ts';
import { KeptRoutesCard } from './KeptRoutesCard.tsx';
import { RouteDraftCard } from './RouteDraftCard.tsx';
import { createRouteDraft, isUploading } from './routeDraft.ts';
import { createRoutesOnWatch } from './routesOnWatch.ts';

/** Brings routes in, and sends them to the watch and to bike computers. */
export function RouteScreen() {
  const { params = {} } = useRoute<RouteProp<RouteParams, 'Route'>>();
  const { watch: hasWatch = true, pins = false, send } = params;
  const takesPins = useRef(pins);
  takesPins.current = pins;
  const [{ onWatch, draft, bikes }] = useState(() => {
    const onWatch = createRoutesOnWatch();
    return { onWatch, draft: createRouteDraft(onWatch, () => takesPins.current), bikes: createBikeSending() };
  });
  const [library, , readLibrary] = useReadOnFocus(listLibrary, []);
  const isSending = useStore(draft, isUploading);
  const page = useRef<ScrollView>(null);
  const toTop = () => page.current?.scrollTo({ y: 0 });

  useFocusEffect(
    useCallback(() => {
      bikes.look();
      if (hasWatch) onWatch.refresh();
    }, [bikes, onWatch, hasWatch]),
  );
  useEffect(() => {
    if (send) draft.receive(send.name, send.points).then(() => page.current?.scrollTo({ y: 0 }));
  }, [draft, send]);

  const sendKept = (entry: RouteLibraryEntry) => draft.takeKept(entry).then(toTop);
  return (
    <Page scrollRef={page}>
      <RouteDraftCard
        draft={draft}
        onWatch={onWatch}
        bikes={bikes}
        hasWatch={hasWatch}
        onPicked={readLibrary}
      />
      <KeptRoutesCard
        onWatch={onWatch}
        hasWatch={hasWatch}
        library={library}
        onLibraryChanged={readLibrary}
        isSending={isSending}
        onSend={sendKept}
      />
    </Page>
  );
}
