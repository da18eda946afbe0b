/**
 * Moves between radio buttons as in native groups: Tab goes to the current choice and then leaves the group, and arrows
 * go from choice to choice. Shows the whole of what takes the focus.
 */
export function watchFocusKeys(): void {
  addEventListener('keyup', ({ key }) => {
    if (key === 'Tab') showWhole(document.activeElement);
  });
  addEventListener('focusin', ({ target, relatedTarget }) => {
    const radio = target as Element;
    const group = radio.closest('[role=radiogroup]');
    // A press of the mouse goes to the radio button under it.
    if (!group || !radio.matches('[role=radio]:focus-visible') || group.contains(relatedTarget as Node))
      return;
    group.querySelector<HTMLElement>('[role=radio][aria-checked=true]')?.focus();
  });
  addEventListener('keydown', (event) => {
    if (event.altKey || event.ctrlKey || event.metaKey) return;
    const radio = (event.target as Element).closest?.<HTMLElement>('[role=radio]');
    const group = radio?.closest('[role=radiogroup]');
    if (!radio || !group) return;
    const radios = [...group.querySelectorAll<HTMLElement>('[role=radio]:not([aria-disabled=true])')];
    if (event.key === 'Tab') {
      // The browser continues from there.
      radios.at(event.shiftKey ? 0 : -1)?.focus({ preventScroll: true });
      return;
    }
    const step = STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    const next = radios.at((radios.indexOf(radio) + step) % radios.length);
    next?.focus();
    showWhole(next);
  });
}

/** Browsers don't scroll sideways to what takes the focus if a part of it is visible already. */
const showWhole = (element: Element | null | undefined): void =>
  element?.scrollIntoView({ block: 'nearest', inline: 'nearest' });

const STEPS: Partial<Record<string, number>> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 };
