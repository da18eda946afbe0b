/*
 * Shows a form for one place: name, coordinates and type, with a marker on a map as soon as the
 * coordinates make a place. The text lives in this component, while sending and the busy state
 * belong to the board. After a successful send the form is cleared, and a line names the place
 * until the user types the next name.
 */
import { useState } from 'react';
import { Button } from '../../app/kit/Button.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { typedPlace } from '../../base/typedPlace.ts';
import { useLinkedWatch } from '../../devices/watch/linkedWatch.ts';
import { TrackPreview } from '../../maps/TrackPreview.tsx';
import { showAlert } from '../../phone/dialogs.ts';
import { poiNameOn, USUAL_POI_TYPE } from './changePois.ts';
import { PoiTypePicker } from './PoiTypePicker.tsx';
import { isAdding, type PoiBoard } from './poiBoard.ts';

const EMPTY = { name: '', lat: '', lon: '' };

/** Adds a place that the user types in. */
export function AddPoiCard({ board }: { board: PoiBoard }) {
  const busy = useStore(board, isAdding);
  const [typed, setTyped] = useState(EMPTY);
  const [type, setType] = useState(USUAL_POI_TYPE);
  /** The name under which the watch stored the last place that was sent. */
  const [sent, setSent] = useState('');
  const place = typedPlace(typed.lat, typed.lon);
  const watch = useLinkedWatch();
  const name = typed.name.trim();
  // The name as the watch will store it, shown below the field if it differs from the typed one.
  // Without a linked watch or a name there is nothing to convert.
  const kept = watch && name ? poiNameOn(watch, name) : name;
  // What the three text fields have in common. They are locked while a place is being sent.
  const field = (key: keyof typeof EMPTY) => ({
    value: typed[key],
    editable: !busy,
    // Builds on the latest state, so a change to one field can't undo a change to another.
    onChangeText: (text: string) => setTyped((now) => ({ ...now, [key]: text })),
  });
  const send = async () => {
    // If the place wasn't added, the form keeps its text for another try. The board also gets a
    // `place` that is still missing, since the button doesn't check for it.
    if (!(await board.add({ name: typed.name, place, type }))) return;
    setTyped(EMPTY);
    // Still the name that was sent, although the form was just cleared: `kept` belongs to the
    // render in which the button was pressed.
    setSent(kept);
  };
  return (
    <Section
      title={t.poiSection}
      action={
        <IconButton
          icon="info"
          label={t.poiInfoTitle}
          onPress={() => showAlert(t.poiInfoTitle, t.poiWatchNote, [{ text: t.close, style: 'cancel' }])}
        />
      }
    >
      <Row>
        <FieldRow
          icon="poi"
          caption={either('Name', 'Nom')}
          placeholder={t.poiNamePlaceholder}
          {...field('name')}
        />
      </Row>
      {kept !== name && (
        <Words tone="muted" live>
          {either(`On the watch: “${kept}”`, `Sur la montre : « ${kept} »`)}
        </Words>
      )}
      <Row>
        <FieldRow icon="map" caption={t.poiLat} keyboardType="numbers-and-punctuation" {...field('lat')} />
        <FieldRow icon="map" caption={t.poiLon} keyboardType="numbers-and-punctuation" {...field('lon')} />
      </Row>
      <PoiTypePicker value={type} disabled={busy} onPick={setType} />
      {place && <TrackPreview markerOnly points={[place]} />}
      <Button icon="upload" label={t.poiAddBtn} loading={busy} onPress={send} />
      {sent && !name && (
        <StatusLine text={either(`“${sent}” is on the watch.`, `« ${sent} » est sur la montre.`)} />
      )}
    </Section>
  );
}
