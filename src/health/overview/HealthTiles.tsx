import { Card } from '../../app/kit/Card.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Stat } from '../../app/kit/Stat.tsx';
import { fmtDate } from '../../base/dates.ts';
import { hoursAndMinutes, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { WeekActivity } from '../../devices/sync/dailySteps.ts';
import type { WatchRecovery } from '../../devices/sync/readDailySteps.ts';
import { latestText } from './healthDays.ts';
import type { HealthOverview } from './healthOverview.ts';

/** The latest value of each metric, with its date. */
export function HealthTiles({ overview }: { overview: HealthOverview }) {
  const { metrics, activity, recovery } = useStore(overview);
  const hasWeek = !!activity?.days;
  if (!metrics.length && !recovery && !hasWeek) return null;
  return (
    <Card padding={10}>
      <Row>
        {metrics.map((metric) => (
          <Stat
            key={metric.key}
            label={metric.label}
            value={latestText(metric)}
            caption={fmtDate(metric.series.at(-1)!.date)}
          />
        ))}
        {hasWeek && <WeekTile week={activity} />}
        {recovery && <RecoveryTile recovery={recovery} />}
      </Row>
    </Card>
  );
}

const WeekTile = ({ week: { kcal, from } }: { week: WeekActivity }) => (
  <Stat
    label={either('This week (watch)', 'Cette semaine (montre)')}
    value={`${written(kcal)} kcal`}
    caption={either(`since ${fmtDate(from)}`, `depuis le ${fmtDate(from)}`)}
  />
);

function RecoveryTile({ recovery: { time, hours, peak } }: { recovery: WatchRecovery }) {
  const at = `${fmtDate(time.slice(0, 10))} ${time.slice(11, 16)}`;
  return (
    <Stat
      label={either('Recovery left (watch)', 'Récupération restante (montre)')}
      value={hoursAndMinutes(hours * 3600)}
      caption={either(
        `${at} · of ${hoursAndMinutes(peak * 3600)}`,
        `${at} · sur ${hoursAndMinutes(peak * 3600)}`,
      )}
    />
  );
}
