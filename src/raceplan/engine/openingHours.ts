/** The opening hours that map services publish, as far as they are plain: "Mo-Fr 08:00-18:00; Su off". */
export type OpeningHours = 'always' | readonly Spans[];

/** Of one weekday: minutes from and to; one that ends before it begins runs past midnight. */
type Spans = readonly (readonly [from: number, to: number])[];

const DAYS = ['mo', 'tu', 'we', 'th', 'fr', 'sa', 'su'];
const DAY = '(?:mo|tu|we|th|fr|sa|su)';
const DAY_PART = new RegExp(`^(?:${DAY}(?:\\s*-\\s*${DAY})?\\s*,?\\s*)+`, 'i');
const TIMES = /(\d{1,2}):(\d\d)\s*-\s*(\d{1,2}):(\d\d)/g;

/** Monday first. None for a text with a rule that isn't understood. */
export function parseHours(text: string): OpeningHours | null {
  const rules = text
    .trim()
    .split(/\s*;\s*/)
    .filter(Boolean);
  if (/^(?:24\/7|24h)$/i.test(text.trim())) return 'always';
  const week: Spans[] = DAYS.map(() => []);
  for (const rule of rules) {
    const dayPart = DAY_PART.exec(rule)?.[0] ?? '';
    const spans = spansOf(rule.slice(dayPart.length).trim());
    if (!spans) return null;
    // A later rule stands for the days it names.
    for (const day of daysOf(dayPart)) week[day] = spans;
  }
  return rules.length ? week : null;
}

function spansOf(times: string): Spans | null {
  if (/^(?:off|closed)$/i.test(times)) return [];
  const spans = [...times.matchAll(TIMES)].map((match) => {
    const [fromH = 0, fromMin = 0, toH = 0, toMin = 0] = match.slice(1).map(Number);
    return [fromH * 60 + fromMin, toH * 60 + toMin] as const;
  });
  return spans.length ? spans : null;
}

function daysOf(dayPart: string): number[] {
  if (!dayPart) return [0, 1, 2, 3, 4, 5, 6];
  return dayPart
    .split(',')
    .filter((part) => part.trim())
    .flatMap((part) => {
      const [from = 0, to = from] = part
        .split('-')
        .map((day) => DAYS.indexOf(day.trim().slice(0, 2).toLowerCase()));
      const count = ((to - from + 7) % 7) + 1;
      return Array.from({ length: count }, (_, i) => (from + i) % 7);
    });
}

/** Monday is 0. */
export function isOpen(hours: OpeningHours, weekday: number, minute: number): boolean {
  if (hours === 'always') return true;
  const today = hours[weekday]!;
  const yesterday = hours[(weekday + 6) % 7]!;
  return (
    today.some(([from, to]) => minute >= from && (minute < to || to <= from)) ||
    yesterday.some(([from, to]) => to <= from && minute < to)
  );
}
