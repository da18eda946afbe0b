import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useV3Theme, v3Type } from '../../../app/theme.tsx';

interface ChoiceChipsProps<T> {
  label: string;
  choices: readonly { value: T; label: string }[];
  value: T;
  onChoose(value: T): void;
}

/** A few short choices side by side, the current one highlighted. */
export function ChoiceChips<T extends string | boolean>({
  label,
  choices,
  value,
  onChoose,
}: ChoiceChipsProps<T>) {
  const colors = useV3Theme();
  return (
    <View role="radiogroup" aria-label={label} style={styles.chips}>
      {choices.map((choice) => {
        const chosen = choice.value === value;
        return (
          <Pressable
            key={String(choice.value)}
            role="radio"
            aria-checked={chosen}
            onPress={() => onChoose(choice.value)}
            style={[
              styles.chip,
              { borderColor: chosen ? colors.primary : colors.borderStrong },
              chosen && { backgroundColor: `${colors.primary}1A` },
            ]}
          >
            <Text
              style={[
                styles.label,
                { color: chosen ? colors.primary : colors.text, fontWeight: chosen ? '700' : '400' },
              ]}
            >
              {choice.label}
            </Text>
          </Pressable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 10 },
  chip: { minHeight: 40, justifyContent: 'center', paddingHorizontal: 14, borderWidth: 1, borderRadius: 20 },
  label: { fontSize: v3Type.body },
});
