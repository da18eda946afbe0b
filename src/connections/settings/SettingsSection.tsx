import type { ReactNode } from 'react';
import { type LayoutChangeEvent, Pressable, StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../../app/Icon.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { spacing, useColors } from '../../app/theme.tsx';

/** What the page gives to each of its sections. */
export interface SectionFrame {
  open: boolean;
  onToggle(): void;
  /** The last section has no divider under it. */
  last: boolean;
  onLayout(event: LayoutChangeEvent): void;
}

interface SettingsSectionProps extends SectionFrame {
  title: string;
  /** The current state in one line, shown while the section is closed. */
  summary?: string;
  icon: IconName;
  children: ReactNode;
}

/** A row that opens to show its settings. */
export function SettingsSection(props: SettingsSectionProps) {
  const { title, summary, icon, open, onToggle, last, onLayout, children } = props;
  const colors = useColors();
  return (
    <View onLayout={onLayout} style={!last && { borderBottomWidth: 1, borderBottomColor: colors.border }}>
      <View role="heading" aria-level={2}>
        <Pressable
          role="button"
          aria-label={title}
          aria-expanded={open}
          accessibilityHint={summary}
          onPress={onToggle}
          style={({ pressed }) => [styles.head, pressed && { backgroundColor: colors.cardNested }]}
        >
          <Icon name={icon} size={ICON} color={colors.text} />
          <View style={styles.titles}>
            <Words as="strong">{title}</Words>
            {!open && !!summary && (
              <Words as="small" tone="muted">
                {summary}
              </Words>
            )}
          </View>
          <View style={{ transform: [{ rotate: open ? '90deg' : '0deg' }] }}>
            <Icon name="chevronRight" size={20} color={colors.mutedText} />
          </View>
        </Pressable>
      </View>
      {open && <View style={styles.content}>{children}</View>}
    </View>
  );
}

const ICON = 20;
const GAP = 12;

const styles = StyleSheet.create({
  head: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: GAP,
    paddingHorizontal: spacing.medium,
    paddingVertical: spacing.small,
    // The card cuts off whatever extends beyond it, such as the focus ring.
    outlineOffset: -2,
  },
  titles: { flex: 1, gap: 2 },
  content: {
    gap: 10,
    paddingLeft: spacing.medium + ICON + GAP,
    paddingRight: spacing.medium,
    paddingBottom: spacing.medium,
  },
});
