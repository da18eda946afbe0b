import { type ComponentType, useEffect, useState } from 'react';
import { ScrollView } from 'react-native';
import { showError } from '../../app/errors.ts';
import { Button } from '../../app/kit/Button.tsx';
import { ChoiceChips } from '../../app/kit/ChoiceChips.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { ModalCard } from '../../app/kit/ModalCard.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { spacing } from '../../app/theme.tsx';
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { BodyProfile } from './bodyProfile.ts';
import {
  createScaleSetup,
  isHeightTyped,
  type ScaleSetup,
  type SetupOptions,
  type Step,
} from './scaleSetup.ts';

interface ScaleSetupModalProps extends SetupOptions {
  visible: boolean;
}

/** Sets up the Bluetooth scale, and manages it afterwards. */
export function ScaleSetupModal({ visible, onClose, onChanged }: ScaleSetupModalProps) {
  const title = either('Bluetooth scale', 'Balance Bluetooth');
  return (
    <ModalCard visible={visible} label={title} onClose={onClose} style={{ maxHeight: '100%' }}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ gap: 12, padding: spacing.medium }}
      >
        <Words as="title" level={2}>
          {title}
        </Words>
        <Steps onClose={onClose} onChanged={onChanged} />
        <Button label={t.close} variant="text" tone="muted" onPress={onClose} />
      </ScrollView>
    </ModalCard>
  );
}

function Steps(options: SetupOptions) {
  const [setup] = useState(() => createScaleSetup(options));
  const { step } = useStore(setup);
  useEffect(() => {
    setup.open();
  }, [setup]);
  const Shown = step && STEPS[step];
  return Shown && <Shown setup={setup} />;
}

const STEPS: Record<Step, ComponentType<StepProps>> = {
  manage: Manage,
  search: Search,
  pick: Pick,
  confirm: Confirm,
  profile: Profile,
};

interface StepProps {
  setup: ScaleSetup;
}

const StepNumber = ({ number }: { number: number }) => (
  <Words as="caption" tone="muted">
    {either(`Step ${number} of 4`, `Étape ${number} sur 4`)}
  </Words>
);

function Manage({ setup }: StepProps) {
  const { address, status } = useStore(setup);
  const { listening, error } = status;
  return (
    <Stack>
      <Words as="strong">
        {listening ? either('Listening', 'À l’écoute') : either('Not listening', 'Pas à l’écoute')}
      </Words>
      <Words tone="muted">{either(`Scale ${address}`, `Balance ${address}`)}</Words>
      <Problem text={error} />
      <Button
        label={
          listening
            ? either('Stop listening', 'Arrêter l’écoute')
            : either('Start listening', 'Démarrer l’écoute')
        }
        onPress={() => setup.listen(!listening)}
      />
      <Button
        label={either('Body profile…', 'Profil corporel…')}
        variant="outline"
        onPress={() => setup.goTo('profile')}
      />
      <Button
        label={either('Forget scale', 'Oublier la balance')}
        variant="outline"
        tone="alert"
        onPress={() => setup.forget().catch(showError)}
      />
      <Words as="small" tone="muted">
        {either(
          'Your weigh-ins arrive while the app is open.',
          'Vos pesées arrivent tant que l’app est ouverte.',
        )}
      </Words>
    </Stack>
  );
}

function Search({ setup }: StepProps) {
  const { searching } = useStore(setup);
  return (
    <Stack>
      <StepNumber number={1} />
      <Words>
        {either(
          'Turn Bluetooth on, press Search, then step on the scale barefoot and stay until the display locks. It sends nothing while nobody stands on it.',
          'Activez le Bluetooth, appuyez sur Rechercher, puis montez pieds nus sur la balance et restez-y jusqu’à ce que l’affichage se fige. Elle n’envoie rien quand personne n’est dessus.',
        )}
      </Words>
      <Words as="small" tone="muted">
        {either(
          'This works with the Etekcity FIT 8S, without pairing, another app or an account.',
          'Fonctionne avec l’Etekcity FIT 8S, sans association, ni autre app, ni compte.',
        )}
      </Words>
      <Button label={either('Search', 'Rechercher')} loading={searching} onPress={setup.search} />
      {searching && (
        <Words tone="muted" align="center" live>
          {either('Searching… step on the scale', 'Recherche… montez sur la balance')}
        </Words>
      )}
    </Stack>
  );
}

function Pick({ setup }: StepProps) {
  const { found, searchError } = useStore(setup);
  return (
    <Stack>
      <StepNumber number={2} />
      <Problem text={searchError} />
      {!searchError && !found.length && (
        <Words>
          {either(
            'No scale found. A browser can’t reach a real one yet, only the virtual one next to the app while somebody stands on it.',
            'Aucune balance trouvée. Un navigateur ne peut pas encore se connecter à une vraie balance, seulement à la balance virtuelle à côté de l’app, quand quelqu’un est dessus.',
          )}
        </Words>
      )}
      {found.map((scale) => (
        <ListRow
          key={scale.address}
          title={either(`Etekcity scale ${scale.address}`, `Balance Etekcity ${scale.address}`)}
          detail={`${written(scale.weightKg, 2)} kg`}
          onPress={() => setup.pick(scale)}
        />
      ))}
      <Button
        label={either('Search again', 'Rechercher à nouveau')}
        variant="outline"
        onPress={() => setup.goTo('search')}
      />
    </Stack>
  );
}

function Confirm({ setup }: StepProps) {
  const weight = written(useStore(setup).picked!.weightKg, 2);
  return (
    <Stack>
      <StepNumber number={3} />
      <Words>
        {either(
          `The scale sent ${weight} kg. Is that what it shows, give or take 0.05 kg?`,
          `La balance a envoyé ${weight} kg. Est-ce ce qu’elle affiche, à 0,05 kg près ?`,
        )}
      </Words>
      <Button
        label={either('Yes, it matches', 'Oui, c’est le bon')}
        onPress={() => setup.confirm().catch(showError)}
      />
      <Button label={either('No', 'Non')} variant="outline" onPress={() => setup.goTo('pick')} />
    </Stack>
  );
}

function Profile({ setup }: StepProps) {
  const state = useStore(setup);
  return (
    <Stack>
      <StepNumber number={4} />
      <Words>
        {either(
          'Body fat and water are estimated from height and sex. If intervals.icu or your watch knows them, you don’t need to enter them here.',
          'La masse grasse et l’eau sont estimées d’après la taille et le sexe. Si intervals.icu ou votre montre les connaît, inutile de les saisir ici.',
        )}
      </Words>
      {state.profile && <Words tone="muted">{profileLine(state.profile)}</Words>}
      <FieldRow
        placeholder={either('Height in cm', 'Taille en cm')}
        inputMode="decimal"
        value={state.heightText}
        onChangeText={setup.typeHeight}
      />
      <ChoiceChips
        label={either('Sex', 'Sexe')}
        choices={[
          { value: 'M', label: either('Male', 'Homme') },
          { value: 'F', label: either('Female', 'Femme') },
        ]}
        value={state.sex}
        onChoose={setup.chooseSex}
      />
      <Button
        label={t.saveBtn}
        disabled={!isHeightTyped(state)}
        onPress={() => setup.saveProfile().catch(showError)}
      />
      <Button label={either('Skip', 'Passer')} variant="outline" onPress={setup.close} />
    </Stack>
  );
}

function profileLine({ heightCm, sex, source }: BodyProfile): string {
  const person = sex === 'M' ? either('male', 'homme') : either('female', 'femme');
  const origin = {
    manual: either('typed by hand', 'saisi à la main'),
    intervals: either('from intervals.icu', 'depuis intervals.icu'),
    watch: either('from your watch', 'depuis votre montre'),
  }[source];
  return either(
    `Now: ${heightCm} cm, ${person} (${origin})`,
    `Actuellement : ${heightCm} cm, ${person} (${origin})`,
  );
}
