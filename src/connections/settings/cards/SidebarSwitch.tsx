import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Icon } from '../../../app/Icon.tsx';
import { Toggle } from '../../../app/kit/Toggle.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { cornerRadius, textSize, useColors } from '../../../app/theme.tsx';
import { either } from '../../../base/language.ts';

interface SidebarSwitchProps {
  title: string;
  description: string;
  value: boolean;
  onValueChange(value: boolean): void;
  /** Opens the feature's screen while it is on. */
  onOpen?(): void;
}

/**
 * Switches a feature of the menu on or off. While the feature is on, a tap on the
 * text opens its screen, if it has one.
 */
export function SidebarSwitch({ title, description, value, onValueChange, onOpen }: SidebarSwitchProps) {
  const colors = useColors();
  const opens = value && onOpen !== undefined;
  return (
    <View style={styles.line}>
      <Toggle
        value={value}
        onValueChange={onValueChange}
        accessibilityLabel={title}
        accessibilityHint={description}
      />
      <Pressable
        // While the text only toggles, screen readers skip it: the toggle next to it says the same.
        {...(opens ? { role: 'link', 'aria-label': title } : { 'aria-hidden': true, tabIndex: -1 })}
        style={styles.text}
        onPress={opens ? onOpen : () => onValueChange(!value)}
      >
        <View style={styles.grow}>
          <View style={styles.head}>
            <Words as="strong" style={styles.title}>
              {title}
            </Words>
            <Text style={[styles.badge, { color: colors.warning, borderColor: colors.warning }]}>
              {either('experimental', 'expérimental')}
            </Text>
          </View>
          <Words tone="muted">{description}</Words>
        </View>
        {opens && <Icon name="chevronRight" size={20} color={colors.mutedText} />}
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', gap: 12, marginTop: 6 },
  text: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 8 },
  grow: { flex: 1, gap: 2 },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  title: { flexShrink: 1, lineHeight: 20 },
  badge: {
    paddingHorizontal: 6,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: cornerRadius.small,
    fontSize: textSize.tiny,
    lineHeight: 15,
  },
});
