import { Button } from '../../app/kit/Button.tsx';
import { LoadingFace } from '../../app/kit/faces.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { NightRecorder } from './nightRecorder.ts';

/** Finds the band once, starts it at bedtime, and reads it in the morning. */
export function BandCard({ recorder }: { recorder: NightRecorder }) {
  const { band, busy, info, error } = useStore(recorder);
  return (
    <Section
      title={either('Sleep & Recovery', 'Sommeil et récupération')}
      description={either(
        'Wear the Polar Verity Sense to bed. At bedtime tap Start; in the morning tap Get last night. The band records on its own — nothing has to stay connected. HRV is computed on your phone; your data never leaves it.',
        'Portez le Polar Verity Sense la nuit. Au coucher, touchez Démarrer ; au matin, Récupérer la nuit. Le brassard enregistre tout seul, sans rester connecté. La VFC est calculée sur votre téléphone ; vos données ne le quittent pas.',
      )}
    >
      {band && <OwnBand recorder={recorder} />}
      <BandSearch recorder={recorder} />
      {busy.fetching && (
        <LoadingFace
          text={either(
            'Downloading the night and computing HRV… this can take a minute.',
            'Téléchargement de la nuit et calcul de la VFC… cela peut prendre une minute.',
          )}
        />
      )}
      {info && <Words live>{info}</Words>}
      {error && (
        <Words tone="alert" live>
          {error}
        </Words>
      )}
    </Section>
  );
}

/** As strong as a band on one's own arm, or on the table. */
const NEARBY_DBM = -70;

const working = () => either('Working…', 'En cours…');

/** Also for who has got another one. */
function BandSearch({ recorder }: { recorder: NightRecorder }) {
  const { band, bands, busy } = useStore(recorder);
  const label = band
    ? either('Other band', 'Autre brassard')
    : either('Find my band', 'Trouver mon brassard');
  return (
    <>
      <Button
        label={busy.scanning ? working() : label}
        variant={band ? 'outline' : 'filled'}
        disabled={busy.scanning}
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
  const state = recording
    ? either('  · recording', '  · enregistre')
    : recording === false
      ? either('  · idle', '  · au repos')
      : '';
  return (
    <>
      <Words tone="muted">{`${either('Band: ', 'Brassard : ')}${band}${state}`}</Words>
      <Button
        label={
          busy.arming
            ? working()
            : either('Start recording (bedtime)', 'Démarrer l’enregistrement (au coucher)')
        }
        icon="moon"
        disabled={busy.arming}
        onPress={recorder.arm}
      />
      <Button
        label={busy.fetching ? working() : either('Get last night (morning)', 'Récupérer la nuit (au matin)')}
        icon="sun"
        disabled={busy.fetching}
        onPress={recorder.fetch}
      />
      <Button label={either('Check status', 'Vérifier l’état')} variant="outline" onPress={recorder.check} />
    </>
  );
}
