/** Moves between radio buttons as in native groups: arrows go from choice to choice, and Tab leaves the group. */
export function watchRadioKeys(): void {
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
    radios.at((radios.indexOf(radio) + step) % radios.length)?.focus();
  });
}

const STEPS: Partial<Record<string, number>> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 };
