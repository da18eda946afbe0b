import { useState } from 'react';
import { ScrollView } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { MenuRow } from '../../app/kit/MenuRow.tsx';
import { TitledSheet } from '../../app/kit/TitledSheet.tsx';
import { useAppNavigation } from '../../app/routes.ts';
import { t } from '../../app/texts/texts.ts';
import { useColors } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { FIELD_TYPES, fieldTypeLabel } from './fieldTypes.ts';

interface FieldTypePickerProps {
  current?: number;
  onChoose(type: number): void;
  onClose(): void;
}

/** Lists everything that a field can show. */
export function FieldTypePicker({ current, onChoose, onClose }: FieldTypePickerProps) {
  const colors = useColors();
  const navigation = useAppNavigation();
  const [search, setSearch] = useState('');
  const wanted = search.trim().toLowerCase();
  const types = FIELD_TYPES.map(({ value, name }) => ({ value, label: fieldTypeLabel(name) })).filter(
    ({ label }) => label.toLowerCase().includes(wanted),
  );
  return (
    <TitledSheet title={t.sportModesPickerTitle} onClose={onClose}>
      <MenuRow
        icon="watch"
        label={t.sportModesInstallApp}
        color={colors.primary}
        onPress={() => {
          onClose();
          navigation.navigate('AppZone');
        }}
      />
      <FieldRow placeholder={either('Search', 'Rechercher')} value={search} onChangeText={setSearch} />
      <ScrollView
        role="radiogroup"
        aria-label={t.sportModesPickerTitle}
        keyboardShouldPersistTaps="handled"
        style={{ height: 400 }}
      >
        {types.map(({ value, label }) => (
          <MenuRow
            key={value}
            label={label}
            isCurrent={value === current}
            onPress={() => {
              onClose();
              onChoose(value);
            }}
          />
        ))}
      </ScrollView>
      <Button label={t.sportModesCloseBtn} onPress={onClose} grow={false} />
    </TitledSheet>
  );
}
