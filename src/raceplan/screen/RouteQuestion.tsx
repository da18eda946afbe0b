/*
 * Asks for the route and shows what is already loaded. A route comes from a file or from the
 * library, and both go to the planner as a function that fetches it. Below, either the places
 * found along the route or a guide for adding them is shown, depending on whether the store holds
 * places. Only the open state of the library list is local.
 */
import { useState } from 'react';
import { Button } from '../../app/kit/Button.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { Dropdown } from '../../app/kit/Dropdown.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { plainNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { useStore } from '../../base/store.ts';
import { phone } from '../../phone/phone.ts';
import { serviceAddress } from '../../phone/serviceAddresses.ts';
import { LibraryRoutes, useLibraryRoutes } from '../LibraryRoutes.tsx';
import type { PlannerProps } from './planner.ts';
import { pickRoute, routeOfLibrary } from './routeFile.ts';

export function RouteQuestion({ planner }: PlannerProps) {
  // Doubles as the flag for a loaded route: without a GPX it is falsy, and a GPX without a name
  // still gives route.gpx. The texts and the look of the button below depend on it.
  const gpxName = useStore(planner, ({ answers }) => answers.gpx && (answers.gpxName || 'route.gpx'));
  // Stays 0 until there is a plan, and the distance is then omitted, so a route just loaded shows
  // its name alone.
  const km = useStore(planner, ({ plan }) => plan?.timeline.distance_km ?? 0);
  const places = useStore(planner, (state) => state.places);
  const routes = useLibraryRoutes();
  // The button that opens the list exists only when the library has routes, so the list is not
  // opened empty from here.
  const [isListOpen, setIsListOpen] = useState(false);
  // loadRoute receives a function in both cases, not a route. The planner thus runs the picking or
  // the reading itself.
  return (
    <Stack gap={14}>
      {gpxName ? (
        <Words as="strong">{`✓ ${gpxName}${km > 0 ? `  ·  ${plainNumber(km, 2)} km` : ''}`}</Words>
      ) : (
        <Words tone="muted">
          {either(
            "Load the GPX of the route you're planning.",
            'Chargez le GPX de l’itinéraire que vous préparez.',
          )}
        </Words>
      )}
      <Row>
        <Button
          label={
            gpxName ? either('Change route', 'Changer d’itinéraire') : either('Load GPX', 'Charger un GPX')
          }
          variant={gpxName ? 'outline' : 'filled'}
          icon="upload"
          onPress={() => planner.loadRoute(pickRoute)}
        />
        {routes.length > 0 && (
          <Button
            label={either('From my routes', 'De mes itinéraires')}
            variant="outline"
            icon="route"
            onPress={() => setIsListOpen(true)}
          />
        )}
      </Row>
      {places ? <KnownPlaces planner={planner} /> : <HowToAddPlaces />}
      {isListOpen && (
        <LibraryRoutes
          routes={routes}
          onPick={(route) => planner.loadRoute(() => routeOfLibrary(route))}
          onClose={() => setIsListOpen(false)}
        />
      )}
    </Stack>
  );
}

/**
 * A function and not a constant, so that the labels are chosen at each rendering; a constant would
 * keep the language in force when the module was loaded. The values are what the planner receives
 * and must not be translated.
 */
const tags = () => [
  { value: 'cemetery', label: either('Cemetery (likely water)', 'Cimetière (sans doute de l’eau)') },
  { value: 'water', label: either('Water point', 'Point d’eau') },
  { value: 'food', label: either('Food or drink', 'À manger ou à boire') },
  {
    value: 'other',
    label: either('Something else (not a refill)', 'Autre chose (pas un ravitaillement)'),
  },
];

/**
 * Mounted when the store holds places. It confirms their number and, if some carry the custom tag,
 * asks what that tag stands for.
 */
function KnownPlaces({ planner }: PlannerProps) {
  const places = useStore(planner, (state) => state.places);
  const tag = useStore(planner, (state) => state.customTag);
  const choices = tags();
  // The fallbacks let the component render even without places, as zero places in no groups.
  const { imported = 0, groups = {} } = places ?? {};
  // The two French forms are given in full, since lieux is not simply lieu with an s.
  const found = counted(imported, 'place', 'lieu|lieux');
  // The question appears only if the group named Custom tag has at least one place; that name is a
  // key of the data and not a text to translate. A stored tag that is not among the choices is
  // displayed as cemetery, but displaying it does not change the store. The store changes through
  // chooseCustomTag, when the rider selects something.
  return (
    <>
      <Words tone="muted">
        {either(
          `✓ ${found} along the route (water, food, cemeteries…): your plan takes them into account.`,
          `✓ ${found} le long de l’itinéraire (eau, nourriture, cimetières…) : votre plan en tient compte.`,
        )}
      </Words>
      {(groups['Custom tag'] ?? 0) > 0 && (
        <Row>
          <Words tone="muted">
            {either('My PitStopper custom tag is a…', 'Mon repère personnalisé PitStopper est…')}
          </Words>
          <Dropdown
            accessibilityLabel={either('Custom tag', 'Repère personnalisé')}
            value={choices.some(({ value }) => value === tag) ? tag : 'cemetery'}
            choices={choices}
            onSelect={planner.chooseCustomTag}
          />
        </Row>
      )}
    </>
  );
}

/**
 * Takes the place of KnownPlaces while no places are loaded.
 */
function HowToAddPlaces() {
  // The address may be empty. The steps then speak of PitStopper by name, and the link at the
  // bottom is left out because it would have nowhere to lead.
  const site = serviceAddress('pitStopper');
  const name = site || 'PitStopper';
  // Words such as Search and Export a file stay English in the French steps too, because the rider
  // has to find them on that site. The order matters: the route goes up first, and the exported
  // file then replaces the original here, as it holds both the route and the places.
  return (
    <Card>
      <Stack gap={6}>
        <Words as="strong">
          {either(
            'Add water, food & cemeteries, which have a tap (optional)',
            'Ajouter eau, nourriture et cimetières, où il y a un robinet (facultatif)',
          )}
        </Words>
        <Words tone="muted">
          {either(
            `1.  Open ${name} and upload your route (GPX).`,
            `1.  Ouvrez ${name} et envoyez-y votre itinéraire (GPX).`,
          )}
        </Words>
        <Words tone="muted">
          {either(
            '2.  Tick what you want to find — e.g. Water, Food & Drink, and a custom tag for cemeteries — then Search.',
            '2.  Cochez ce que vous cherchez (par exemple Water, Food & Drink, et un repère personnalisé pour les cimetières), puis Search.',
          )}
        </Words>
        <Words tone="muted">
          {either(
            '3.  Export → Export a file → GPX (not FIT: FIT cuts the names).',
            '3.  Export → Export a file → GPX (pas FIT : il coupe les noms).',
          )}
        </Words>
        <Words tone="muted">
          {either(
            '4.  Load that file here instead of your original — it is the same route plus the places.',
            '4.  Chargez ici ce fichier à la place de l’original : c’est le même itinéraire, avec les lieux.',
          )}
        </Words>
        <Words tone="muted" style={{ fontStyle: 'italic' }}>
          {either(
            'If you change the route afterwards (cut it, extend it), export again from PitStopper.',
            'Si vous modifiez ensuite l’itinéraire, refaites un export depuis PitStopper.',
          )}
        </Words>
        {!!site && (
          <TextLink
            label={either(`Open ${site}`, `Ouvrir ${site}`)}
            onPress={() => phone().links.open(site)}
          />
        )}
      </Stack>
    </Card>
  );
}
