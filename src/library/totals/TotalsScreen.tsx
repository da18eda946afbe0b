import { useMemo, useState } from 'react';
import { EmptyFace } from '../../app/kit/faces.tsx';
import { Cards, Row } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { sportTitle } from '../../app/texts/sportTitles.ts';
import { t } from '../../app/texts/texts.ts';
import { useColors } from '../../app/theme.tsx';
import { useToday } from '../../app/useToday.ts';
import { yearOf } from '../../base/calendarDays.ts';
import { kilometres, written } from '../../base/figures.ts';
import { colorForName, isIndoorSport } from '../sports/sportNames.ts';
import { getActivitiesWithEnergy } from '../store/activityStore.ts';
import { useActivities } from '../store/useActivities.ts';
import { TotalsCard } from './TotalsCard.tsx';
import { distanceLines, energyLines, hoursLines } from './tangibleSums.ts';
import { byYear, defaultFeatured, type YearTotals, yearTotals } from './yearTotals.ts';

export function TotalsScreen() {
  const { emptyText, years, year, totals, chooseYear, featured, toggleSport } = useTotals();
  return (
    <Page isWide>
      <Row>
        {years.map((one) => (
          <PickChip key={one} label={String(one)} picked={one === year} onPress={() => chooseYear(one)} />
        ))}
      </Row>
      {!totals ? (
        emptyText && <EmptyFace icon="chart" title={emptyText} />
      ) : (
        <Cards>
          <HoursCard totals={totals} />
          <SportChoice totals={totals} featured={featured} onToggle={toggleSport} />
          <SportCards totals={totals} featured={featured} />
          <EnergyCard totals={totals} />
        </Cards>
      )}
    </Page>
  );
}

function useTotals() {
  const activities = useActivities(getActivitiesWithEnergy);
  const [chosenYear, setChosenYear] = useState(0);
  const [chosen, setChosen] = useState<{ year: number; sports: number[] } | null>(null);
  const years = useMemo(() => byYear(activities ?? []), [activities]);
  const thisYear = yearOf(useToday());
  const year = years.has(chosenYear) ? chosenYear : thisYear;
  const totals = useMemo(() => {
    const rows = years.get(year);
    return rows && yearTotals(rows);
  }, [years, year]);
  const featured = chosen?.year === year ? chosen.sports : defaultFeatured(totals?.sports ?? []);
  return {
    emptyText: activities && (activities.length ? t.totalsEmptyYear : t.totalsEmptyNoData),
    years: years.size ? [...new Set([thisYear, ...years.keys()])].sort((a, b) => b - a) : [],
    year,
    totals,
    featured,
    chooseYear(next: number) {
      setChosenYear(next);
      setChosen(null);
    },
    toggleSport(id: number) {
      const sports = featured.includes(id) ? featured.filter((one) => one !== id) : [...featured, id];
      setChosen({ year, sports });
    },
  };
}

function HoursCard({ totals }: { totals: YearTotals }) {
  return (
    <TotalsCard
      colors={useColors()}
      title={t.totalsHoursTitle}
      headline={`${Math.round(totals.hours)} h`}
      subtitle={t.totalsHoursSubtitle(totals.trackCount)}
      lines={hoursLines(totals.hours)}
    />
  );
}

interface FeaturedProps {
  totals: YearTotals;
  featured: readonly number[];
}

function SportChoice({ totals, featured, onToggle }: FeaturedProps & { onToggle(id: number): void }) {
  return (
    <Section title={t.totalsDistanceTitle} description={t.totalsDistanceDesc}>
      <Row>
        {totals.sports.map(({ id, name, meters }) => (
          <PickChip
            key={id}
            label={`${sportTitle(name)} · ${kilometres(meters)}`}
            dot={colorForName(name)}
            picked={featured.includes(id)}
            onPress={() => onToggle(id)}
          />
        ))}
      </Row>
    </Section>
  );
}

function SportCards({ totals, featured }: FeaturedProps) {
  const colors = useColors();
  return totals.sports
    .filter(({ id, meters }) => featured.includes(id) && meters > 0)
    .map(({ id, name, meters, count }) => (
      <TotalsCard
        key={id}
        colors={colors}
        accent={colorForName(name)}
        title={sportTitle(name)}
        headline={kilometres(meters)}
        subtitle={t.totalsActivitiesCount(count)}
        lines={distanceLines(meters, isIndoorSport(name) ? 'indoors' : 'sport')}
      />
    ));
}

function EnergyCard({ totals }: { totals: YearTotals }) {
  const colors = useColors();
  if (!totals.energyKcal) {
    return <Section title={t.totalsEnergyTitle} description={t.totalsEnergyUnavailable} />;
  }
  return (
    <TotalsCard
      colors={colors}
      title={t.totalsEnergyTitle}
      headline={`${written(totals.energyKcal)} kcal`}
      subtitle={t.totalsEnergySubtitle(totals.energyCount, totals.count)}
      lines={energyLines(totals.energyKcal)}
    />
  );
}
