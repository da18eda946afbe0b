import { type RouteProp, useRoute } from '@react-navigation/native';
import { useDeferredValue, useState } from 'react';
import { Column, Columns } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import type { RouteParams } from '../../app/routes.ts';
import { useStore } from '../../base/store.ts';
import { DaysCard } from './DaysCard.tsx';
import { ForecastViews, OnTheWay } from './ForecastResult.tsx';
import { RideCard } from './RideCard.tsx';
import { createRouteForecast } from './routeForecast.ts';

/** The weather along a route, at each place for the time when the rider gets there. */
export function RouteWeatherScreen() {
  const { params } = useRoute<RouteProp<RouteParams, 'RouteWeather'>>();
  const [ride] = useState(() => createRouteForecast(params));
  const forecast = useStore(ride, (state) => state.forecast);
  // A long ride's result is drawn bit by bit. The older one is hidden meanwhile.
  const deferred = useDeferredValue(forecast);
  const drawn = deferred === forecast ? deferred : null;
  return (
    <Page isWide>
      <Columns>
        <Column>
          <RideCard ride={ride} />
          <DaysCard ride={ride} />
          {drawn && <OnTheWay forecast={drawn} />}
        </Column>
        {drawn && (
          <Column>
            <ForecastViews forecast={drawn} />
          </Column>
        )}
      </Columns>
    </Page>
  );
}
