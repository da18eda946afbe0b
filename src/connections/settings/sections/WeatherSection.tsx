import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Button } from '../../../app/kit/Button.tsx';
import { FieldRow } from '../../../app/kit/FieldRow.tsx';
import { useV3Theme, v3Type } from '../../../app/theme.tsx';
import { showAlert } from '../../../phone/dialogs.ts';
import { locateByIp, setManualLocation, useWeatherLocation } from '../../../weather/weatherService.ts';
import { ButtonRow, Muted } from '../SettingsCard.tsx';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';
import { ChoiceChips } from './ChoiceChips.tsx';

const SOURCES = [
  { value: false, label: 'Ce téléphone (via IP)' },
  { value: true, label: 'Manuel' },
];

/** Degrees within ±`limit` at the start of the text, with a point or a comma; none for anything else. */
function degreesIn(text: string, limit: number): number | null {
  const degrees = Number.parseFloat(text.replace(',', '.'));
  return Math.abs(degrees) <= limit ? degrees : null;
}

export function WeatherSection(frame: SectionFrame) {
  const location = useWeatherLocation();
  const [isManual, setManual] = useState(location.manual);
  const [latitude, setLatitude] = useState('');
  const [longitude, setLongitude] = useState('');
  useEffect(() => setManual(location.manual), [location.manual]);
  useEffect(() => {
    setLatitude(String(location.latitude));
    setLongitude(String(location.longitude));
  }, [location.latitude, location.longitude]);

  const onSource = (manual: boolean) => {
    setManual(manual);
    if (!manual) locateByIp().catch(() => {});
  };
  const onApply = () => {
    const lat = degreesIn(latitude, 90);
    const lon = degreesIn(longitude, 180);
    if (lat === null || lon === null) {
      showAlert('Météo', 'Saisis une latitude (-90 à 90) et une longitude (-180 à 180).');
      return;
    }
    setManual(true);
    setManualLocation(lat, lon);
  };
  const summary = location.placeName ? `Open-Meteo · ${location.placeName}` : 'Fournisseur : Open-Meteo';
  return (
    <SettingsSection title="Météo" icon="sun" summary={summary} {...frame}>
      <Muted small>Provider: Open-Meteo</Muted>
      <Muted>Source de la position</Muted>
      <ChoiceChips label="Source de la position" choices={SOURCES} value={isManual} onChoose={onSource} />
      <View style={styles.fields}>
        <Degrees label="Latitude" value={latitude} onChange={setLatitude} />
        <Degrees label="Longitude" value={longitude} onChange={setLongitude} />
      </View>
      <ButtonRow>
        <Button label="Appliquer" variant="outline" grow={false} onPress={onApply} />
      </ButtonRow>
    </SettingsSection>
  );
}

interface DegreesProps {
  label: string;
  value: string;
  onChange(text: string): void;
}

function Degrees({ label, value, onChange }: DegreesProps) {
  return (
    <View style={styles.field}>
      <Text aria-hidden style={[styles.name, { color: useV3Theme().mutedText }]}>
        {label}
      </Text>
      <FieldRow
        icon="poi"
        placeholder={label}
        accessibilityLabel={label}
        keyboardType="numbers-and-punctuation"
        value={value}
        onChangeText={onChange}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  fields: { flexDirection: 'row', gap: 8 },
  field: { flex: 1 },
  name: { marginTop: 12, marginBottom: -4, fontSize: v3Type.label },
});
