import { useState } from 'react';
import { Dropdown } from '../../app/kit/Dropdown.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { t } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import { useViewMode } from '../../library/list/useViewMode.ts';
import { ViewModeToggle } from '../../library/list/ViewModeToggle.tsx';
import { libraryTitle } from './LibraryCard.tsx';
import { type LibraryProps, LibraryRoutes } from './LibraryRoutes.tsx';
import { RoutesOfWatch } from './RoutesOfWatch.tsx';
import type { RoutesOnWatchList } from './routesOnWatch.ts';

/** The routes on the watch, or those in the library. */
export function KeptRoutesCard({ onWatch, ...library }: LibraryProps & { onWatch: RoutesOnWatchList }) {
  const { items: routes, isReading } = useStore(onWatch);
  const [list, setList] = useState<'watch' | 'library'>('watch');
  const [mode, chooseMode] = useViewMode('routes');
  const isWatch = list === 'watch';
  const hasRoutes = isWatch ? !isReading && !!routes?.length : library.library.length > 0;

  return (
    <Section>
      <Row spread>
        <Dropdown<typeof list>
          accessibilityLabel={t.routeScreenTitle}
          value={list}
          choices={[
            { value: 'watch', label: t.routeOnWatchSection },
            { value: 'library', label: libraryTitle() },
          ]}
          onSelect={setList}
        />
        {hasRoutes && <ViewModeToggle mode={mode} onChange={chooseMode} />}
      </Row>
      {isWatch ? (
        <RoutesOfWatch onWatch={onWatch} hasMaps={mode === 'map'} />
      ) : (
        <LibraryRoutes {...library} hasMaps={mode === 'map'} />
      )}
    </Section>
  );
}
