import { type RouteProp, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { Page } from '../../app/kit/Page.tsx';
import type { RouteParams } from '../../app/routes.ts';
import { useStore } from '../../base/store.ts';
import { DaysCard } from './DaysCard.tsx';
import { ForecastResult } from './ForecastResult.tsx';
import { RideCard } from './RideCard.tsx';
import { createRouteForecast } from './routeForecast.ts';

/** The weather along a route at the times at which its rider passes. */
export function RouteWeatherScreen() {
  const { params } = useRoute<RouteProp<RouteParams, 'RouteWeather'>>();
  const [ride] = useState(() => createRouteForecast(params));
  const forecast = useStore(ride, (state) => state.forecast);
  return (
    <Page>
      <RideCard ride={ride} />
      <DaysCard ride={ride} />
      {forecast && <ForecastResult forecast={forecast} />}
    </Page>
  );
}
