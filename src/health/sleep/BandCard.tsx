/*
 * Draws the controls for a sleep band and passes each press to the recorder. The three components
 * share no props but the recorder: each reads the same store, so a result appears in all of them
 * without callbacks. One `busy` value names the running job, and while it is set every button is
 * disabled, so a second job can't be started from a button. The controls for the user's own band
 * appear only once a band is known.
 */
import { Button } from '../../app/kit/Button.tsx';
import { LoadingFace } from '../../app/kit/faces.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { screenTitles } from '../../app/screenTitles.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { NightRecorder } from './nightRecorder.ts';

/** Finds the band once, starts it at bedtime, and reads it in the morning. */
export function BandCard({ recorder }: { recorder: NightRecorder }) {
  const { band, busy, info, error } = useStore(recorder);
  return (
    <Section
      title={screenTitles.Sleep}
      description={either(
        'Start recording on your Polar Verity Sense at bedtime, sleep with the band on your arm, and read the night in the morning. The band doesn’t need a connection in between. Your HRV is worked out on this device, and the night stays here.',
        'Démarrez l’enregistrement de votre Polar Verity Sense au coucher, dormez avec le brassard, et lisez la nuit le matin. Entre-temps, le brassard n’a besoin d’aucune connexion. Votre VFC est calculée sur cet appareil, et la nuit y reste.',
      )}
    >
      {band && <OwnBand recorder={recorder} />}
      <BandSearch recorder={recorder} />
      {busy === 'fetch' && (
        <LoadingFace
          text={either(
            'Reading the night and working out your HRV. This can take a minute…',
            'Lecture de la nuit et calcul de la VFC. Cela peut prendre une minute…',
          )}
        />
      )}
      {info && <Words live>{info}</Words>}
      <Problem text={error} />
    </Section>
  );
}

/** The signal of a band on your own arm, or on the table. */
const NEARBY_DBM = -70;

/**
 * Replaces the label of the button whose job is running. The other buttons keep theirs and are
 * only disabled.
 */
const working = () => either('Working…', 'En cours…');

/** Also lets the user switch to another band. */
function BandSearch({ recorder }: { recorder: NightRecorder }) {
  const { band, bands, busy } = useStore(recorder);
  // Without a band, the search is the main action and its button is filled. With one, it steps
  // back to an outline.
  const label = band
    ? either('Other band', 'Autre brassard')
    : either('Find my band', 'Trouver mon brassard');
  // A signal of -60 dBm reads as close by, but exactly -70 as farther away, because the comparison
  // is strict. A band without a name is listed by its device id.
  return (
    <>
      <Button
        label={busy === 'scan' ? working() : label}
        variant={band ? 'outline' : 'filled'}
        disabled={busy !== null}
        onPress={recorder.search}
      />
      {bands.map((found) => (
        <ListRow
          key={found.deviceId}
          title={found.name || found.deviceId}
          value={
            found.rssi > NEARBY_DBM ? either('close by', 'tout près') : either('farther away', 'plus loin')
          }
          isSet={false}
          onPress={() => recorder.choose(found)}
        />
      ))}
    </>
  );
}

function OwnBand({ recorder }: { recorder: NightRecorder }) {
  const { band, busy, recording } = useStore(recorder);
  // `recording` has three states. Anything but true or false means that the answer isn't known,
  // and then nothing is claimed about it.
  const state = recording
    ? either('  · recording', '  · enregistre')
    : recording === false
      ? either('  · not recording', '  · n’enregistre pas')
      : '';
  // The recorder's methods are handed over as bare functions, so they must work without `this`.
  // Checking has no progress label of its own.
  return (
    <>
      <Words tone="muted">{`${either('Band: ', 'Brassard : ')}${band}${state}`}</Words>
      <Button
        label={
          busy === 'arm'
            ? working()
            : either('Start recording (bedtime)', 'Démarrer l’enregistrement (au coucher)')
        }
        icon="moon"
        disabled={busy !== null}
        onPress={recorder.arm}
      />
      <Button
        label={busy === 'fetch' ? working() : either('Read last night (morning)', 'Lire la nuit (le matin)')}
        icon="sun"
        disabled={busy !== null}
        onPress={recorder.fetch}
      />
      <Button
        label={either('Is it recording?', 'Enregistre-t-il ?')}
        variant="outline"
        disabled={busy !== null}
        onPress={recorder.check}
      />
    </>
  );
}
