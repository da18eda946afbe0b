/*
 * Lets the user choose between a rough automatic location and fixed coordinates for the weather.
 * The stored location flows into local state through two effects, so that the chips and fields can
 * differ from it while the user edits. Going back to the automatic location takes effect at once,
 * whereas a fixed place is stored only by `onApply`, after `typedPlace` has accepted both texts.
 */
import { useEffect, useState } from 'react';
import { Button } from '../../../app/kit/Button.tsx';
import { ChoiceChips } from '../../../app/kit/ChoiceChips.tsx';
import { FieldRow } from '../../../app/kit/FieldRow.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { asTyped } from '../../../base/figures.ts';
import { either } from '../../../base/language.ts';
import { typedPlace } from '../../../base/typedPlace.ts';
import { showAlert } from '../../../phone/dialogs.ts';
import { locateByIp, setManualLocation, useWeatherLocation } from '../../../weather/weatherLocation.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';

const SOURCES = [
  { value: false, label: either('Where you are, roughly', 'Où vous êtes, à peu près') },
  { value: true, label: either('A fixed place', 'Un lieu fixe') },
];

export function WeatherSection(frame: SectionFrame) {
  const location = useWeatherLocation();
  const [isManual, setManual] = useState(location.manual);
  const [latitude, setLatitude] = useState('');
  const [longitude, setLongitude] = useState('');
  // Runs only when the stored mode changes, so a choice that isn't stored yet survives other
  // renders.
  useEffect(() => setManual(location.manual), [location.manual]);
  // A change of either stored coordinate rewrites both fields, and unsaved typing in them is lost.
  useEffect(() => {
    setLatitude(asTyped(location.lat));
    setLongitude(asTyped(location.lon));
  }, [location.lat, location.lon]);

  const onSource = (manual: boolean) => {
    setManual(manual);
    // If locating fails, the error is dropped and the chip stays on the automatic choice, whatever
    // is stored.
    if (!manual) locateByIp().catch(() => {});
  };
  const onApply = () => {
    const place = typedPlace(latitude, longitude);
    if (!place) {
      showAlert(
        either('Weather', 'Météo'),
        either(
          'Enter a latitude (-90 to 90) and a longitude (-180 to 180).',
          'Saisissez une latitude (-90 à 90) et une longitude (-180 à 180).',
        ),
      );
      return;
    }
    // The effect above isn't enough here: if the stored mode was manual already and the user had
    // switched the chip, `location.manual` may not change, and the chip would stay where it was.
    setManual(true);
    setManualLocation(place.lat, place.lon);
  };
  // Without a place name, `filter` drops the empty part, so no separator is left hanging.
  const summary = ['Open-Meteo', location.placeName].filter(Boolean).join(' · ');
  return (
    <SettingsSection title={either('Weather', 'Météo')} icon="sun" summary={summary} {...frame}>
      <Words tone="muted">{either('Weather for', 'Météo pour')}</Words>
      <ChoiceChips
        label={either('Weather for', 'Météo pour')}
        choices={SOURCES}
        value={isManual}
        onChoose={onSource}
      />
      <Row>
        <Degrees label="Latitude" value={latitude} onChange={setLatitude} />
        <Degrees label="Longitude" value={longitude} onChange={setLongitude} />
      </Row>
      <Row>
        <Button label={either('Apply', 'Appliquer')} variant="outline" grow={false} onPress={onApply} />
      </Row>
    </SettingsSection>
  );
}

interface DegreesProps {
  label: string;
  value: string;
  onChange(text: string): void;
}

const Degrees = ({ label, value, onChange }: DegreesProps) => (
  <FieldRow
    icon="poi"
    caption={label}
    placeholder={label}
    keyboardType="numbers-and-punctuation"
    value={value}
    onChangeText={onChange}
  />
);
