import type { ReactNode } from 'react';
import { type LayoutChangeEvent, StyleSheet, Text, View } from 'react-native';
import type { IconName } from '../../app/Icon.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { IconBadge } from '../../app/kit/IconBadge.tsx';
import { useV3Theme, v3Spacing, v3Type } from '../../app/theme.tsx';

interface SettingsCardProps {
  title: string;
  icon?: IconName;
  description?: string;
  onLayout?(event: LayoutChangeEvent): void;
  children?: ReactNode;
}

/** One of the page's fixed cards: a badge and a title over its content. */
export function SettingsCard({ title, icon, description, onLayout, children }: SettingsCardProps) {
  const colors = useV3Theme();
  return (
    <View onLayout={onLayout}>
      <Card>
        <View style={styles.head}>
          {icon && <IconBadge icon={icon} />}
          <Text role="heading" aria-level={2} style={[styles.title, { color: colors.text }]}>
            {title}
          </Text>
        </View>
        {!!description && <Muted>{description}</Muted>}
        {children}
      </Card>
    </View>
  );
}

/** An explaining paragraph. */
export function Muted({ children, small = false }: { children: ReactNode; small?: boolean }) {
  const colors = useV3Theme();
  return <Text style={[small ? styles.small : styles.muted, { color: colors.mutedText }]}>{children}</Text>;
}

/** The head of a block inside a sheet; small inside a card or a section, below whose title it stands. */
export function Heading({ children, small = false }: { children: ReactNode; small?: boolean }) {
  const colors = useV3Theme();
  return (
    <Text
      role="heading"
      aria-level={3}
      style={[styles.heading, small && styles.smallHeading, { color: colors.text }]}
    >
      {children}
    </Text>
  );
}

/** Buttons side by side, wrapping where there is no room. */
export function ButtonRow({ children }: { children: ReactNode }) {
  return <View style={styles.buttons}>{children}</View>;
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  title: { flex: 1, fontSize: v3Type.heading, fontWeight: '700' },
  muted: { fontSize: v3Type.body, lineHeight: 19, marginTop: v3Spacing.small },
  small: { fontSize: v3Type.label, lineHeight: 17, marginTop: v3Spacing.small },
  heading: { fontSize: v3Type.heading, fontWeight: '700', marginTop: v3Spacing.large },
  smallHeading: { fontSize: v3Type.bodyLarge, marginTop: v3Spacing.medium },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 12 },
});
