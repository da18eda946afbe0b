import { type LayoutChangeEvent, Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Icon, type IconName } from '../../../app/Icon.tsx';
import { Section } from '../../../app/kit/Section.tsx';
import { useGrown } from '../../../app/kit/useGrown.ts';
import { t } from '../../../app/texts/texts.ts';
import { cornerRadius, type ThemeMode, textSize, useColors, useThemeMode } from '../../../app/theme.tsx';

const THEME_OPTIONS: { mode: ThemeMode; icon: IconName; label: () => string }[] = [
  { mode: 'light', icon: 'sun', label: () => t.themeLight },
  { mode: 'dark', icon: 'moon', label: () => t.themeDark },
  { mode: 'system', icon: 'auto', label: () => t.themeSystem },
];

export function AppearanceCard({ onLayout }: { onLayout(event: LayoutChangeEvent): void }) {
  const { mode, setMode } = useThemeMode();
  const colors = useColors();
  const flexBasis = useGrown(72);
  const isNarrow = useWindowDimensions().width < 380;
  const current = THEME_OPTIONS.find((option) => option.mode === mode);
  return (
    <Section
      icon={current?.icon ?? 'auto'}
      title={t.appearanceSection}
      description={t.appearanceDesc}
      onLayout={onLayout}
    >
      <View role="radiogroup" aria-label={t.appearanceSection} style={styles.options}>
        {THEME_OPTIONS.map((option) => {
          const chosen = option.mode === mode;
          const color = chosen ? '#FFFFFF' : colors.text;
          return (
            <Pressable
              key={option.mode}
              role="radio"
              aria-checked={chosen}
              onPress={() => setMode(option.mode)}
              style={[
                styles.option,
                { flexBasis },
                isNarrow && styles.stacked,
                { borderColor: chosen ? colors.primary : colors.borderStrong },
                chosen && { backgroundColor: colors.primary },
              ]}
            >
              <Icon name={option.icon} size={18} color={color} />
              <Text style={[styles.label, { color }]}>{option.label()}</Text>
            </Pressable>
          );
        })}
      </View>
    </Section>
  );
}

const styles = StyleSheet.create({
  options: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  option: {
    flexGrow: 1,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    borderWidth: 1,
    borderRadius: cornerRadius.small,
  },
  stacked: { flexDirection: 'column', gap: 2, paddingVertical: 8 },
  label: { fontSize: textSize.body, fontWeight: '600' },
});
