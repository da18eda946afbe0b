import { Section } from '../../app/kit/Section.tsx';
import { either } from '../../base/language.ts';
import { ViewModeToggle } from '../../library/list/ViewModeToggle.tsx';
import { type LibraryProps, LibraryRoutes } from './LibraryRoutes.tsx';
import { useRoutesViewMode } from './useRoutesViewMode.ts';

export const libraryTitle = () => either('Library', 'Bibliothèque');

/** The routes that the phone keeps. */
export function LibraryCard(props: LibraryProps) {
  const [mode, chooseMode] = useRoutesViewMode();
  const toggle = props.library.length > 0 && <ViewModeToggle mode={mode} onChange={chooseMode} />;
  return (
    <Section title={libraryTitle()} action={toggle}>
      <LibraryRoutes {...props} hasMaps={mode === 'map'} />
    </Section>
  );
}
