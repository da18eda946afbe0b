import { Button } from '../../app/kit/Button.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { t } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import { ItemButton } from '../ItemButton.tsx';
import type { PoiBoard } from './poiBoard.ts';

/** Places of a file, each sent when its button is pressed. */
export function ImportPoisCard({ board }: { board: PoiBoard }) {
  const { imported, isPicking, sending } = useStore(board);
  return (
    <Section title={t.poiImportSection} description={t.poiImportDesc}>
      <Button icon="download" label={t.poiImportBtn} loading={isPicking} onPress={board.importFile} />
      {imported.length > 0 && (
        <Stack gap={2}>
          {imported.map((waypoint, at) => (
            <ListRow
              key={`${at}:${waypoint.name}`}
              title={waypoint.name}
              detail={t.poiCoords(waypoint.latitude, waypoint.longitude)}
            >
              <ItemButton
                label={t.poiItemAddBtn}
                of={waypoint.name}
                loading={sending === waypoint}
                disabled={sending !== null}
                onPress={() => board.send(waypoint)}
              />
            </ListRow>
          ))}
        </Stack>
      )}
    </Section>
  );
}
