import { Pressable, StyleSheet, Text, View } from 'react-native';
import { inkOver } from '../../app/inks.ts';
import { useGrown } from '../../app/kit/useGrown.ts';
import { textSize, useColors } from '../../app/theme.tsx';
import { colorForName } from '../sports/sportNames.ts';
import type { CalendarDay } from './monthGrid.ts';

interface DayCellProps {
  day: CalendarDay;
  /** The date, for screen readers. */
  label: string;
  isSelected: boolean;
  onPress(): void;
}

/** A day of the month; only days with activities can be tapped. */
export function DayCell({ day, label, isSelected, onPress }: DayCellProps) {
  const colors = useColors();
  const isActive = day.activities.length > 0;
  const content = (
    <>
      <DayShapes day={day} />
      <Text
        style={[
          styles.number,
          {
            color: isActive || day.isToday ? inkOver(dotColour(day, colors.primary)) : colors.text,
            fontWeight: day.isToday ? '800' : '400',
          },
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

const dotColour = ({ activities: [latest] }: CalendarDay, today: string): string =>
  latest ? colorForName(latest.activity_type) : today;

function DayShapes({ day }: { day: CalendarDay }) {
  const colors = useColors();
  const { activities, isToday, isAhead } = day;
  // Large text still fits into its disc.
  const least = useGrown(17);
  const dotSize = Math.max(least, day.dotSize);
  const [latest, second] = activities;
  if (!latest) {
    if (isAhead) return null;
    return isToday ? (
      <Disc size={Math.max(least, 26)} color={colors.primary} />
    ) : (
      <Disc size={Math.max(least, 22)} color={`${colors.mutedText}40`} />
    );
  }
  return (
    <>
      {isToday && <Disc isRing size={dotSize + 10} color={colors.primary} />}
      {second && <Disc isRing size={dotSize + 6} color={colorForName(second.activity_type)} />}
      <Disc size={dotSize} color={dotColour(day, colors.primary)} />
    </>
  );
}

interface DiscProps {
  size: number;
  color: string;
  isRing?: boolean;
}

const Disc = ({ size, color, isRing }: DiscProps) => (
  <View style={[StyleSheet.absoluteFill, styles.centred]}>
    <View
      style={[
        styles.round,
        { width: size, borderRadius: size / 2 },
        isRing ? { borderWidth: 2, borderColor: color } : { backgroundColor: color },
      ]}
    />
  </View>
);

const styles = StyleSheet.create({
  cell: { flex: 1, height: 48, alignItems: 'center', justifyContent: 'center', borderRadius: 12 },
  centred: { alignItems: 'center', justifyContent: 'center' },
  // If a day has less room, its dot touches the neighbours but doesn't cover them.
  round: { maxWidth: '100%', aspectRatio: 1 },
  pressed: { opacity: 0.7 },
  number: { fontSize: textSize.label, fontVariant: ['tabular-nums'] },
});
