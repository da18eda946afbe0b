import { type GridPatch, type GridScreen, shownFields } from './gridFile.ts';

/** Changes the number of fields. Each number keeps its own choice of fields. */
export const withCount = (screen: GridScreen, count: number): GridScreen => ({ ...screen, count });

export const withShown = (screen: GridScreen, isShown: boolean): GridScreen => ({
  ...screen,
  enabled: isShown ? 1 : 0,
});

export function withField(screen: GridScreen, cell: number, code: number): GridScreen {
  const fields = shownFields(screen).with(cell, code);
  return { ...screen, layouts: { ...screen.layouts, [screen.count]: fields } };
}

/** What the device must change to show the edited screens. */
export function gridPatches(stored: readonly GridScreen[], edited: readonly GridScreen[]): GridPatch[] {
  return edited.flatMap((screen, i) => {
    const before = stored[i]!;
    const { page, count, enabled } = screen;
    const fields = shownFields(screen);
    // An unreadable number is NaN, which `===` would never find equal.
    const isSameLayout = Object.is(count, before.count) && String(fields) === String(shownFields(before));
    const isAsShown = Object.is(enabled, before.enabled);
    if (isSameLayout && isAsShown) return [];
    return [
      {
        page,
        ...(isSameLayout ? {} : { count, fields }),
        ...(isAsShown ? {} : { enabled }),
      },
    ];
  });
}
