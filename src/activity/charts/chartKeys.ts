import { clamp } from '../../base/figures.ts';
import type { Chart } from './chartPage.ts';

/** The number of arrow-key steps from one side of the chart to the other. */
const STEPS = 50;

/** How far each key moves the cursor, in steps. */
const MOVES: Record<string, number> = {
  ArrowLeft: -1,
  ArrowDown: -1,
  ArrowRight: 1,
  ArrowUp: 1,
  PageDown: -10,
  PageUp: 10,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

/**
 * Lets the keyboard move the cursor. For screen readers, the chart is a slider whose value is what the cursor shows.
 */
export function handleKeys(box: HTMLElement, chart: Chart): void {
  box.addEventListener('keydown', (event) => {
    if (event.key === 'Escape') return chart.setHover(-1);
    const move = MOVES[event.key];
    if (move === undefined) return;
    event.preventDefault();
    const [first, last] = chart.cursorRange();
    const step = Math.max(1, Math.round((last - first) / STEPS));
    const from = chart.hover() < 0 ? first - step : chart.hover();
    chart.setHover(clamp(from + move * step, first, last));
  });
  box.addEventListener('blur', () => chart.setHover(-1));
}
