import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useThemeMode, useV3Theme, v3Type } from '../../app/theme.tsx';
import { colorForName } from '../sports/sportNames.ts';
import type { CalendarDay } from './monthGrid.ts';

interface DayCellProps {
  day: CalendarDay;
  /** The date, for people who listen to screens. */
  label: string;
  isSelected: boolean;
  onPress(): void;
}

/** A day of the month; only days with activities can be tapped. */
export function DayCell({ day, label, isSelected, onPress }: DayCellProps) {
  const colors = useV3Theme();
  const { isDark } = useThemeMode();
  const isActive = day.activities.length > 0;
  const content = (
    <>
      <DayShapes day={day} />
      <Text
        style={[
          styles.number,
          {
            color: isActive || day.isToday ? colors.card : colors.text,
            fontWeight: day.isToday ? '800' : '400',
          },
          isActive && !isDark && styles.overDot,
        ]}
      >
        {day.day}
      </Text>
    </>
  );
  if (!isActive) return <View style={styles.cell}>{content}</View>;
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-pressed={isSelected}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.cell,
        (isSelected || hovered) && { backgroundColor: `${colors.primary}${isSelected ? '26' : '12'}` },
        pressed && styles.pressed,
      ]}
    >
      {content}
    </Pressable>
  );
}

function DayShapes({ day: { activities, isToday, dotSize } }: { day: CalendarDay }) {
  const colors = useV3Theme();
  const [latest, second] = activities;
  if (!latest) {
    return isToday ? (
      <Disc size={26} color={colors.primary} />
    ) : (
      <Disc size={22} color={`${colors.mutedText}40`} />
    );
  }
  return (
    <>
      {isToday && <Ring size={dotSize + 10} color={colors.primary} />}
      {second && <Ring size={dotSize + 6} color={colorForName(second.activity_type)} />}
      <Disc size={dotSize} color={colorForName(latest.activity_type)} />
    </>
  );
}

interface ShapeProps {
  size: number;
  color: string;
}

const Disc = ({ size, color }: ShapeProps) => (
  <Centred>
    <View style={{ width: size, height: size, borderRadius: size / 2, backgroundColor: color }} />
  </Centred>
);

const Ring = ({ size, color }: ShapeProps) => (
  <Centred>
    <View style={{ width: size, height: size, borderRadius: size / 2, borderWidth: 2, borderColor: color }} />
  </Centred>
);

const Centred = ({ children }: { children: ReactNode }) => (
  <View style={[StyleSheet.absoluteFill, styles.centred]}>{children}</View>
);

const styles = StyleSheet.create({
  cell: { flex: 1, height: 48, alignItems: 'center', justifyContent: 'center', borderRadius: 12 },
  centred: { alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.7 },
  /** White on yellow needs an edge to be read. */
  overDot: { textShadowColor: '#00000099', textShadowOffset: { width: 0, height: 0 }, textShadowRadius: 3 },
  number: { fontSize: v3Type.label, fontVariant: ['tabular-nums'] },
});
