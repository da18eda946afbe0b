/*
 * Holds the inputs of a forecast and the buttons that act on the route. It keeps no state of its
 * own: the fields show the text in the ride store, and each keystroke goes back there. Pressing
 * the forecast button or submitting either field starts the same forecast of the whole route. The
 * store also reports progress and a message, which appear in the buttons and below them.
 */
import { useMemo } from 'react';
import { Button } from '../../app/kit/Button.tsx';
import { ChoiceChips } from '../../app/kit/ChoiceChips.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useAppNavigation } from '../../app/routes.ts';
import { asTyped, plainNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { cumulativeDistances } from '../engine/routePoints.ts';
import { type RouteForecast, WALKING_KMH } from './routeForecast.ts';

/** The route, the start time and the speed. */
export function RideCard({ ride }: { ride: RouteForecast }) {
  const { route, start, pace, startsIn, isForecasting, isImporting, message } = useStore(ride);
  const navigation = useAppNavigation();
  // Adding up the distances visits the whole route, and the store changes with every letter typed,
  // so the result is kept until the route object is replaced.
  const km = useMemo(() => plainNumber(cumulativeDistances(route.points).totalM / 1000, 1), [route]);
  // The points are copied, so the receiving screen gets an array of its own. With pop, navigation
  // returns to a Route screen already in the stack instead of opening another, and merge keeps
  // that screen's other parameters.
  const sendOn = () =>
    navigation.navigate(
      'Route',
      { send: { name: route.name, points: [...route.points] } },
      { merge: true, pop: true },
    );
  // The store's functions are passed on without their object, so they must not rely on "this". The
  // demo route cannot be sent on. The double negation turns an empty message into false, because
  // React Native does not accept a bare string outside a text element.
  return (
    <Section
      title={route.name}
      description={either(
        `${km} km · the weather at each place when you get there.`,
        `${km} km · en chaque lieu, le temps qu’il fera à votre passage.`,
      )}
    >
      <ChoiceChips<number>
        label={either('Day', 'Jour')}
        choices={[
          { value: 0, label: either('Today', 'Aujourd’hui') },
          { value: 1, label: either('Tomorrow', 'Demain') },
        ]}
        value={startsIn}
        onChoose={ride.startIn}
      />
      <Row>
        <FieldRow
          caption={either('Start', 'Départ')}
          placeholder="HH:MM"
          keyboardType="numbers-and-punctuation"
          value={start}
          onChangeText={ride.typeStart}
          onSubmitEditing={ride.forecastWhole}
        />
        <FieldRow
          caption={either('Speed (km/h)', 'Vitesse (km/h)')}
          placeholder={asTyped(WALKING_KMH)}
          inputMode="decimal"
          value={pace}
          onChangeText={ride.typePace}
          onSubmitEditing={ride.forecastWhole}
        />
      </Row>
      <Row>
        <Button
          icon="sun"
          label={
            isForecasting
              ? either('Fetching forecast…', 'Prévision en cours…')
              : either('Forecast', 'Voir la météo')
          }
          loading={isForecasting}
          onPress={ride.forecastWhole}
        />
        <Button
          icon="route"
          variant="outline"
          label={isImporting ? either('Opening…', 'Ouverture…') : either('Load GPX', 'Charger un GPX')}
          loading={isImporting}
          onPress={ride.loadGpx}
        />
        {!route.isDemo && (
          <Button
            icon="route"
            variant="outline"
            label={either('Send to…', 'Envoyer vers…')}
            onPress={sendOn}
          />
        )}
      </Row>
      {!!message && (
        <Words tone="warning" live>
          {message}
        </Words>
      )}
    </Section>
  );
}
