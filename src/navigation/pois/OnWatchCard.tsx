/*
 * Displays the places read from the watch, as a plain list or with maps, together with the state
 * of the reading: busy, failed, empty or filled. The board supplies the list and carries out
 * exports and removals. After a failed reading, an earlier list stays visible with a note that it
 * is out of date.
 */
import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import { writtenPlace } from '../../base/typedPlace.ts';
import { useLinkedWatch } from '../../devices/watch/linkedWatch.ts';
import { isAmbit12 } from '../../devices/watch/models.ts';
import { useViewMode } from '../../library/list/useViewMode.ts';
import { ViewModeToggle } from '../../library/list/ViewModeToggle.tsx';
import type { WatchPoi } from '../cachedPois.ts';
import { ItemButton } from '../ItemButton.tsx';
import { MapItem, MapList } from '../MapItem.tsx';
import type { PoiBoard } from './poiBoard.ts';

/** The places that the watch holds. */
export function OnWatchCard({ board }: { board: PoiBoard }) {
  // A missing list isn't the same as an empty one: the note that the watch has no places needs a
  // list of length 0, read without an error.
  const { items: pois, isReading, readError } = useStore(board);
  const [mode, setMode] = useViewMode('pois');
  const canRemove = !isAmbit12(useLinkedWatch());
  // False during a reading, which hides the old list and its buttons until the result is there.
  const hasPois = !!pois?.length && !isReading;
  return (
    <Section
      title={t.poiOnWatchSection}
      action={hasPois && <ViewModeToggle mode={mode} onChange={setMode} />}
    >
      {isReading && <BusyLine text={t.poiOnWatchReading} />}
      {readError !== '' && <Words tone="alert">{t.poiOnWatchError(readError)}</Words>}
      {readError !== '' && hasPois && <Words tone="muted">{t.poiOnWatchStale}</Words>}
      {pois?.length === 0 && !isReading && !readError && <Words tone="muted">{t.poiOnWatchEmpty}</Words>}
      {hasPois && (
        <MapList>
          {pois.map((poi, at) => (
            <PoiItem key={`${at}:${poi.name}`} hasMap={mode === 'map'} {...{ poi, canRemove, board }} />
          ))}
        </MapList>
      )}
      {hasPois && !canRemove && <Words tone="muted">{t.poiRemoveLegacy}</Words>}
    </Section>
  );
}

interface PoiItemProps {
  poi: WatchPoi;
  /**
   * Without a map the item gets an empty list of points; name, coordinates and buttons stay the
   * same.
   */
  hasMap: boolean;
  canRemove: boolean;
  board: PoiBoard;
}

function PoiItem({ poi, hasMap, canRemove, board }: PoiItemProps) {
  // Both hold the place in question or null. An export blocks the export buttons of all items, and
  // a removal blocks the remove buttons, but neither blocks the other kind.
  const { exporting, removing } = useStore(board);
  const { name } = poi;
  return (
    <MapItem name={name} detail={writtenPlace(poi)} points={hasMap ? [poi] : []}>
      <ItemButton
        label={t.poiItemExportBtn}
        of={name}
        loading={exporting === poi}
        disabled={exporting !== null}
        onPress={() => board.exportOne(poi)}
      />
      {canRemove && (
        <ItemButton
          tone="alert"
          label={t.poiItemRemoveBtn}
          of={name}
          loading={removing === poi}
          disabled={removing !== null}
          onPress={() => board.askToRemove(poi)}
        />
      )}
    </MapItem>
  );
}
