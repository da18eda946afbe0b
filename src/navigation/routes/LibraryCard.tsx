import { Section } from '../../app/kit/Section.tsx';
import { either } from '../../base/language.ts';
import { useViewMode } from '../../library/list/useViewMode.ts';
import { ViewModeToggle } from '../../library/list/ViewModeToggle.tsx';
import { type LibraryProps, LibraryRoutes } from './LibraryRoutes.tsx';

export const libraryTitle = () => either('Library', 'Bibliothèque');

/** The routes that are kept on the phone. */
export function LibraryCard(props: LibraryProps) {
  const [mode, chooseMode] = useViewMode('routes');
  const toggle = props.library.length > 0 && <ViewModeToggle mode={mode} onChange={chooseMode} />;
  return (
    <Section title={libraryTitle()} action={toggle}>
      <LibraryRoutes {...props} hasMaps={mode === 'map'} />
    </Section>
  );
}
