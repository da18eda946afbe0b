import { useMemo, useState } from 'react';
import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { useLinkedWatch } from '../../devices/watch/linkedWatch.ts';
import { isAmbit12 } from '../../devices/watch/models.ts';
import type { NavRoute } from '../../devices/watch/navigationRegions.ts';
import { type SortKey, sortItems, sortKeysFor } from '../../library/list/sortItems.ts';
import { ItemButton } from '../ItemButton.tsx';
import { MapItem, MapList } from '../MapItem.tsx';
import { routeStats } from '../routeTexts.ts';
import { SortBar } from '../SortBar.tsx';
import type { RoutesOnWatchList } from './routesOnWatch.ts';
import { useRouteWeather } from './useRouteWeather.ts';

export function RoutesOfWatch({ onWatch, hasMaps }: { onWatch: RoutesOnWatchList; hasMaps: boolean }) {
  const { items: routes, isReading, readError } = useStore(onWatch);
  const [sortKey, setSortKey] = useState<SortKey>('name');
  const canRemove = !isAmbit12(useLinkedWatch());
  const sorted = useMemo(() => sortItems(routes ?? [], sortKey), [routes, sortKey]);
  if (isReading) return <BusyLine text={t.routeOnWatchReading} />;
  return (
    <>
      {readError !== '' && !routes && <Words tone="alert">{t.routeOnWatchError(readError)}</Words>}
      {routes?.length === 0 && <Words tone="muted">{t.routeOnWatchEmpty}</Words>}
      {sorted.length > 1 && <SortBar keys={sortKeysFor('routes')} value={sortKey} onChange={setSortKey} />}
      {sorted.length > 0 && (
        <MapList>
          {sorted.map((route, at) => (
            <RouteItem key={`${at}:${route.name}`} {...{ route, hasMaps, canRemove, onWatch }} />
          ))}
        </MapList>
      )}
      {!canRemove && sorted.length > 0 && <Words tone="muted">{t.routeRemoveLegacy}</Words>}
    </>
  );
}

interface RouteItemProps {
  route: NavRoute;
  hasMaps: boolean;
  canRemove: boolean;
  onWatch: RoutesOnWatchList;
}

function RouteItem({ route, hasMaps, canRemove, onWatch }: RouteItemProps) {
  const { exporting, changing } = useStore(onWatch);
  const showWeather = useRouteWeather();
  const { name, points } = route;
  return (
    <MapItem
      name={name}
      detail={routeStats(route, points.length)}
      points={hasMaps && points.length > 1 ? points : []}
    >
      <ItemButton
        label={t.routeItemExportBtn}
        of={name}
        loading={exporting === route}
        disabled={exporting !== null}
        onPress={() => onWatch.exportOne(route)}
      />
      {points.length > 1 && (
        <ItemButton label={either('Weather', 'Météo')} of={name} onPress={() => showWeather(name, points)} />
      )}
      {canRemove && (
        <ItemButton
          tone="alert"
          label={t.routeItemRemoveBtn}
          of={name}
          loading={changing === name}
          disabled={changing !== null}
          onPress={() => onWatch.askToRemove(route)}
        />
      )}
    </MapItem>
  );
}
