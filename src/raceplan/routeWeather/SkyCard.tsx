/*
 * Shows the sun and moon for the ride as chips, with the full list of twilight times behind a
 * link. The times arrive as finished values, and a dash stands for any event that does not occur.
 */
import { useState } from 'react';
import { Chip } from '../../app/kit/Chip.tsx';
import { FactRow } from '../../app/kit/FactRow.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { percentText } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { SkyEvents, SunEvent } from '../engine/skyDay.ts';

/**
 * A function rather than a constant, so the names follow the language at the time of drawing. The
 * order is that of the day, from first light to full darkness, and the list is shown as it stands.
 */
const twilight = (): [SunEvent, string][] => [
  ['astronomical_dawn', either('Astronomical dawn', 'Aube astronomique')],
  ['nautical_dawn', either('Nautical dawn', 'Aube nautique')],
  ['civil_dawn', either('Civil dawn', 'Aube civile')],
  ['sunrise', either('Sunrise', 'Lever du soleil')],
  ['solar_noon', either('Solar noon', 'Midi solaire')],
  ['sunset', either('Sunset', 'Coucher du soleil')],
  ['civil_dusk', either('Civil dusk', 'Crépuscule civil')],
  ['nautical_dusk', either('Nautical dusk', 'Crépuscule nautique')],
  ['astronomical_dusk', either('Astronomical dusk', 'Crépuscule astronomique')],
];

export function SkyCard({ sky: { sun, moon, moon_phase, moon_illumination } }: { sky: SkyEvents }) {
  // Held in the card, so the list is closed again whenever the screen takes the result down to
  // draw another.
  const [isOpen, setOpen] = useState(false);
  // The moon rises later from day to day, so some dates have no moonrise or no moonset.
  const [rise, set] = [moon.moonrise ?? '—', moon.moonset ?? '—'];
  // The character after the sun sign asks for its plain text form instead of a coloured emoji. The
  // illumination is a fraction, so 0.5 is passed on as 50.
  return (
    <Section title={either('Sun & moon', 'Soleil et lune')}>
      <Row gap={6}>
        <Chip label={`\u2600\uFE0E ${sun.sunrise ?? '—'} → ${sun.sunset ?? '—'}`} />
        <Chip label={`☾ ${moon_phase} ${percentText(moon_illumination * 100)}`} />
        <Chip label={either(`moonrise ${rise}`, `lever de lune ${rise}`)} />
        <Chip label={either(`moonset ${set}`, `coucher de lune ${set}`)} />
      </Row>
      {/* Aligns the link's text with the rest. */}
      <Row style={{ marginLeft: -8 }}>
        <TextLink
          label={
            isOpen
              ? either('Hide twilight', 'Masquer les crépuscules')
              : either('Show twilight', 'Afficher les crépuscules')
          }
          onPress={() => setOpen(!isOpen)}
        />
      </Row>
      {isOpen && (
        <Stack gap={6}>
          {twilight().map(([event, name]) => (
            <FactRow key={event} label={name} value={sun[event] ?? '—'} />
          ))}
        </Stack>
      )}
    </Section>
  );
}
