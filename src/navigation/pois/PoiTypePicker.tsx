import { useEffect, useRef } from 'react';
import { Pressable, type ScrollView, StyleSheet, Text } from 'react-native';
import { Stack } from '../../app/kit/layout.tsx';
import { ScrollRow } from '../../app/kit/ScrollRow.tsx';
import { TouchArea } from '../../app/kit/TouchArea.tsx';
import { useGrown } from '../../app/kit/useGrown.ts';
import { t } from '../../app/texts/texts.ts';
import { textSize, useColors } from '../../app/theme.tsx';
import { POI_FONT, POI_TYPES } from './poiTypes.ts';

interface PoiTypePickerProps {
  value: number;
  disabled: boolean;
  onPick(type: number): void;
}

/** Lets the user choose the type of a place. */
export function PoiTypePicker({ value, disabled, onPick }: PoiTypePickerProps) {
  const colors = useColors();
  const row = useRef<ScrollView>(null);
  // The icons have a fixed width, because their font may load after the row is drawn.
  const width = useGrown(18);
  // The default type is the last one.
  useEffect(() => row.current?.scrollToEnd({ animated: false }), []);
  return (
    <Stack gap={4} caption={t.poiType}>
      <ScrollRow ref={row} role="radiogroup" aria-label={t.poiType}>
        {POI_TYPES.map(({ label, glyph }, type) => {
          const isPicked = type === value;
          const color = isPicked ? '#FFFFFF' : colors.text;
          return (
            <Pressable
              key={label}
              role="radio"
              aria-label={label}
              aria-checked={isPicked}
              disabled={disabled}
              onPress={() => onPick(type)}
              style={({ pressed, hovered }) => [
                styles.chip,
                {
                  borderColor: isPicked ? colors.primary : colors.border,
                  backgroundColor: isPicked ? colors.primary : hovered ? colors.cardNested : colors.card,
                },
                (pressed || disabled) && styles.dimmed,
              ]}
            >
              <TouchArea y={5} />
              <Text aria-hidden style={[styles.glyph, { width, color }]}>
                {glyph}
              </Text>
              <Text style={[styles.label, { color }]}>{label}</Text>
            </Pressable>
          );
        })}
      </ScrollRow>
    </Stack>
  );
}

const styles = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    minHeight: 36,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 18,
  },
  dimmed: { opacity: 0.6 },
  glyph: { overflow: 'hidden', fontFamily: POI_FONT, fontSize: 18, lineHeight: 18 },
  label: { fontSize: textSize.body, fontWeight: '500' },
});
