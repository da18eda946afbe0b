/*
 * Shows two cards built from the library's rows: the totals of the current year and the latest
 * activity. Both take the same list from the home screen, render nothing when there is nothing to
 * show, and share OpeningCard for the heading and the press. YearCard leaves the sums to
 * yearSoFar, while LastActivityCard relies on the order of the list.
 */
import { memo, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '../app/Icon.tsx';
import { Row } from '../app/kit/layout.tsx';
import { PressCard } from '../app/kit/PressCard.tsx';
import { Stat } from '../app/kit/Stat.tsx';
import { useAppNavigation } from '../app/routes.ts';
import { sportTitle } from '../app/texts/sportTitles.ts';
import { t } from '../app/texts/texts.ts';
import { textSize, useColors } from '../app/theme.tsx';
import { useToday } from '../app/useToday.ts';
import { yearOf } from '../base/calendarDays.ts';
import { fmtDate } from '../base/dates.ts';
import { hoursAndMinutes, kilometres, written } from '../base/figures.ts';
import { setActivityList } from '../library/list/listSnapshot.ts';
import type { ActivityRow } from '../library/store/activityStore.ts';
import { yearSoFar } from './yearSoFar.ts';

/**
 * memo compares the list by reference, so a list changed in place would not show up; it has to be
 * replaced by a new array.
 */
export const YearCard = memo(({ activities }: { activities: readonly ActivityRow[] }) => {
  const colors = useColors();
  const navigation = useAppNavigation();
  // The year comes from today's date and not from the newest activity, so the card doesn't present
  // last year's totals as this year's.
  const totals = yearSoFar(activities, yearOf(useToday()));
  // The hooks stand above this return because React needs the same hooks to run on each render,
  // with or without totals.
  if (!totals) return null;
  return (
    <OpeningCard
      title={t.homeThisYearTitle}
      link={t.homeOpenTotals}
      onPress={() => navigation.navigate('Totals')}
    >
      <Row style={styles.stats}>
        <Stat label={t.homeStatDistance} value={kilometres(totals.meters)} />
        <Stat label={t.homeStatTime} value={hoursAndMinutes(totals.seconds)} />
        <Stat label={t.homeStatActivities} value={String(totals.count)} />
      </Row>
      {!!totals.teaser && <Text style={[styles.teaser, { color: colors.mutedText }]}>{totals.teaser}</Text>}
    </OpeningCard>
  );
});

export const LastActivityCard = memo(({ activities }: { activities: readonly ActivityRow[] }) => {
  const colors = useColors();
  const navigation = useAppNavigation();
  // Takes the first row as the latest, which holds only while the list is sorted newest first. An
  // empty list gives undefined, and the card is left out.
  const [activity] = activities;
  if (!activity) return null;
  const { activity_type, date, distance_m, duration_s, d_plus } = activity;
  // Distance and time are there in any case, the climb only when it is above zero: a d_plus of 0
  // gives two facts, 350 gives three. The texts double as React keys below, so they have to differ
  // from each other.
  const facts = [
    kilometres(distance_m),
    hoursAndMinutes(duration_s),
    ...(d_plus > 0 ? [`${written(d_plus)} m ↑`] : []),
  ];
  return (
    <OpeningCard
      title={t.homeLastActivityTitle}
      link={t.homeOpenActivity}
      onPress={() => {
        // Handed over before the navigation, so that the list and the chosen id are in place by
        // the time the map screen renders.
        setActivityList(activities, activity.id);
        navigation.navigate('Map', { activity });
      }}
    >
      <View style={styles.activity}>
        <Icon name="list" size={22} color={colors.primary} />
        <View style={styles.activityText}>
          <Text numberOfLines={1} style={[styles.activityName, { color: colors.text }]}>
            {activity_type ? sportTitle(activity_type) : t.homeUntitledActivity}
          </Text>
          <Text style={[styles.small, { color: colors.mutedText }]}>{fmtDate(date)}</Text>
        </View>
      </View>
      <View style={styles.facts}>
        {facts.map((fact) => (
          <Text key={fact} style={[styles.fact, { color: colors.text }]}>
            {fact}
          </Text>
        ))}
      </View>
    </OpeningCard>
  );
});

interface OpeningCardProps {
  title: string;
  /**
   * Plain text that looks like a link. It has no press handler, because the card around it takes
   * the press.
   */
  link: string;
  onPress(): void;
  children: ReactNode;
}

/** A card that opens a screen wherever it is tapped. */
function OpeningCard({ title, link, onPress, children }: OpeningCardProps) {
  const colors = useColors();
  return (
    <PressCard onPress={onPress}>
      <View style={styles.head}>
        <Text style={[styles.title, { color: colors.text }]}>{title}</Text>
        <Text style={[styles.link, { color: colors.primaryInk }]}>{link}</Text>
      </View>
      {children}
    </PressCard>
  );
}

/**
 * The head wraps, so a link that doesn't fit beside a long title moves to a line of its own. The
 * minWidth of 0 on activityText lets a long name shrink and be cut off at one line instead of
 * widening the row.
 */
const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    columnGap: 12,
  },
  title: { flexShrink: 1, fontSize: textSize.subtitle, fontWeight: '700' },
  link: { fontSize: textSize.label, fontWeight: '600' },
  stats: { marginTop: 12 },
  small: { fontSize: textSize.label },
  teaser: { marginTop: 10, fontSize: textSize.label, lineHeight: 18, fontStyle: 'italic' },
  activity: { flexDirection: 'row', alignItems: 'center', gap: 12, marginTop: 12 },
  activityText: { flex: 1, minWidth: 0 },
  activityName: { fontSize: textSize.subtitle, fontWeight: '600' },
  facts: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 18, marginTop: 10 },
  fact: { fontSize: textSize.bodyLarge, fontWeight: '600', fontVariant: ['tabular-nums'] },
});
