/*
 * Lets the user pick a file and lists its places under the names they will have on the linked
 * watch. The board holds the list and sends one place at a time; this card only displays its state
 * and passes on the taps.
 */
import { View } from 'react-native';
import { Button } from '../../app/kit/Button.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { writtenPlace } from '../../base/typedPlace.ts';
import { useLinkedWatch } from '../../devices/watch/linkedWatch.ts';
import { ItemButton } from '../ItemButton.tsx';
import { poiNameOn } from './changePois.ts';
import type { PoiBoard } from './poiBoard.ts';

/**
 * A function, so that the language is chosen when the text is shown and not when the module loads.
 */
const nameChanged = () => either('name shortened for the watch', 'nom raccourci pour la montre');

/** Lists the places in a file, each with a button that sends it. */
export function ImportPoisCard({ board }: { board: PoiBoard }) {
  // `sending` is the very waypoint from the list, compared by identity: of two places with equal
  // names, only the tapped one shows progress, while all buttons are disabled.
  const { imported, isPicking, sending } = useStore(board);
  const watch = useLinkedWatch();
  return (
    <Section title={t.poiImportSection} description={t.poiImportDesc}>
      <Button icon="download" label={t.poiImportBtn} loading={isPicking} onPress={board.importFile} />
      {imported.length > 0 && (
        <Stack gap={2} role="list">
          {imported.map((waypoint, at) => {
            // Without a linked watch the name stays as in the file, and the note about shortening
            // doesn't appear.
            const name = watch ? poiNameOn(watch, waypoint.name) : waypoint.name;
            const place = writtenPlace(waypoint);
            return (
              <View role="listitem" key={`${at}:${waypoint.name}`}>
                <ListRow title={name} detail={name === waypoint.name ? place : `${place} · ${nameChanged()}`}>
                  <ItemButton
                    label={t.poiItemAddBtn}
                    of={name}
                    loading={sending === waypoint}
                    disabled={sending !== null}
                    onPress={() => board.send(waypoint)}
                  />
                </ListRow>
              </View>
            );
          })}
        </Stack>
      )}
    </Section>
  );
}
