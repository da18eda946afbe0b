import type { Clock } from '../../phone/clock.ts';

const AIM_LASTS_MS = 4000;
const FIRST_TRY_MS = 150;
const MARGIN_ABOVE = 20;

/** The card that holds the collapsible sections. Their offsets are measured from its top. */
export const SECTIONS_CARD = 'rows';

/**
 * Scrolls to a card or section that another screen requested. Follows it while the layout of the page still changes,
 * until the user takes over or a few seconds have passed.
 */
export function createAimedScroll(clock: Clock, scrollTo: (y: number) => void) {
  const cardOffsets = new Map<string, number>();
  const sectionOffsets = new Map<string, number>();
  let target: { id: string; until: number } | null = null;

  const attempt = () => {
    if (!target) return;
    if (clock.now() > target.until) {
      target = null;
      return;
    }
    const position =
      cardOffsets.get(target.id) ??
      (cardOffsets.get(SECTIONS_CARD) ?? 0) + (sectionOffsets.get(target.id) ?? 0);
    scrollTo(Math.max(0, position - MARGIN_ABOVE));
  };

  return {
    aimAt(id: string) {
      target = { id, until: clock.now() + AIM_LASTS_MS };
      clock.after(FIRST_TRY_MS, attempt);
    },
    /** The user takes over. */
    release() {
      target = null;
    },
    cardLaidOut(id: string, y: number) {
      cardOffsets.set(id, y);
      attempt();
    },
    sectionLaidOut(id: string, y: number) {
      sectionOffsets.set(id, y);
      attempt();
    },
  };
}
