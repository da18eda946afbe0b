import { useState } from 'react';
import { Dropdown } from '../../app/kit/Dropdown.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { getViewMode, setViewMode, type ViewMode } from '../../library/list/listPreferences.ts';
import { ViewModeToggle } from '../../library/list/ViewModeToggle.tsx';
import type { RouteLibraryEntry } from '../routeLibrary.ts';
import { LibraryRoutes } from './LibraryRoutes.tsx';
import { RoutesOfWatch } from './RoutesOfWatch.tsx';
import type { RoutesOnWatchList } from './routesOnWatch.ts';

interface KeptRoutesCardProps {
  onWatch: RoutesOnWatchList;
  hasWatch: boolean;
  library: readonly RouteLibraryEntry[];
  onLibraryChanged(): void;
  /** Whether a route is on its way to the watch. */
  isSending: boolean;
  onSend(entry: RouteLibraryEntry): Promise<void>;
}

/** The routes on the watch, or those that the phone keeps. */
export function KeptRoutesCard({
  onWatch,
  hasWatch,
  library,
  onLibraryChanged,
  isSending,
  onSend,
}: KeptRoutesCardProps) {
  const { items: routes, isReading } = useStore(onWatch);
  const [list, setList] = useState<'watch' | 'library'>('watch');
  const [mode, setMode] = useReadOnFocus<ViewMode>(() => getViewMode('routes'), 'map');
  const chooseMode = (next: ViewMode) => {
    setMode(next);
    setViewMode('routes', next);
  };
  const libraryTitle = either('Library', 'Bibliothèque');
  const isWatch = hasWatch && list === 'watch';
  const hasRoutes = isWatch ? !isReading && !!routes?.length : library.length > 0;
  return (
    <Section>
      <Row spread>
        {hasWatch ? (
          <Dropdown<typeof list>
            accessibilityLabel="Routes"
            value={list}
            choices={[
              { value: 'watch', label: t.routeOnWatchSection },
              { value: 'library', label: libraryTitle },
            ]}
            onSelect={setList}
          />
        ) : (
          <Words as="heading" level={2}>
            {libraryTitle}
          </Words>
        )}
        {hasRoutes && <ViewModeToggle mode={mode} onChange={chooseMode} />}
      </Row>
      {isWatch ? (
        <RoutesOfWatch onWatch={onWatch} hasMaps={mode === 'map'} />
      ) : (
        <LibraryRoutes
          entries={library}
          hasMaps={mode === 'map'}
          onChanged={onLibraryChanged}
          isSending={isSending}
          onSend={onSend}
        />
      )}
    </Section>
  );
}
