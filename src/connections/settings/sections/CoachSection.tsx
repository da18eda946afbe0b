import { useState } from 'react';
import { showError } from '../../../app/errors.ts';
import { Button } from '../../../app/kit/Button.tsx';
import { FieldRow } from '../../../app/kit/FieldRow.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { SwitchLine } from '../../../app/kit/SwitchLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { t } from '../../../app/texts/texts.ts';
import { useBusy } from '../../../app/useBusy.ts';
import { useReadOnFocus } from '../../../app/useReadOnFocus.ts';
import { either } from '../../../base/language.ts';
import {
  type ChatBackend,
  clearAnthropicKey,
  getChatBackend,
  hasAnthropicKey,
  setAnthropicKey,
  setChatBackend,
} from '../../../health/coach/chatBackend.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';

const SAMPLE_WORKOUT_COUNT = 55;

/** Who answers in the coach's chat. */
export function CoachSection(frame: SectionFrame) {
  const [backend, setBackend] = useReadOnFocus<ChatBackend>(getChatBackend, 'canned');
  const isModel = backend === 'claude';
  const title = either('Chat with a real AI coach', 'Discuter avec un vrai coach IA');
  const replies = isModel
    ? either('Replies: Claude API', 'Réponses : API Claude')
    : either('Replies: pre-written', 'Réponses : toutes faites');
  const choose = (on: boolean) => {
    const next = on ? 'claude' : 'canned';
    setBackend(next);
    setChatBackend(next).catch(() => {});
  };
  return (
    <SettingsSection
      title="Coach"
      icon="coach"
      summary={`${replies} · ${either(`${SAMPLE_WORKOUT_COUNT} workouts`, `${SAMPLE_WORKOUT_COUNT} séances`)}`}
      {...frame}
    >
      <Words as="strong" level={3}>
        {title}
      </Words>
      <Words as="small" tone="muted">
        {either(
          'Off, the coach replies with a few pre-written answers. On, it talks to Claude about your real training. That needs an API key made on the Anthropic developer console: a developer key, apart from a Claude subscription (your usual Claude login doesn’t work here) and billed separately, a few cents per chat.',
          'Désactivé, le coach répond par quelques phrases toutes faites. Activé, il parle à Claude de votre entraînement réel. Il faut pour cela une clé API créée sur la console développeur d’Anthropic : une clé développeur, distincte d’un abonnement Claude (votre identifiant Claude habituel ne fonctionne pas ici) et facturée à part, quelques centimes par discussion.',
        )}
      </Words>
      <SwitchLine
        accent
        label={
          isModel ? either('Claude API', 'API Claude') : either('Canned replies', 'Réponses toutes faites')
        }
        a11yLabel={title}
        value={isModel}
        onValueChange={choose}
      />
      {isModel && <KeyForm />}
      <Words as="strong" level={3}>
        {either('Workout catalogue', 'Catalogue d’entraînements')}
      </Words>
      <Words tone="muted">
        {either(
          `The coach picks from ${SAMPLE_WORKOUT_COUNT} workouts that come with the app, nearly all for riding with a power meter.`,
          `Le coach choisit parmi ${SAMPLE_WORKOUT_COUNT} séances fournies avec l’app, presque toutes pour rouler avec un capteur de puissance.`,
        )}
      </Words>
    </SettingsSection>
  );
}

function KeyForm() {
  const [hasKey, setHasKey] = useReadOnFocus(hasAnthropicKey, false);
  const [key, setKey] = useState('');
  const [saving, save] = useBusy();
  const name = either('Anthropic API key', 'Clé API Anthropic');
  const change = (store: () => Promise<void>, isStored: boolean) =>
    save(async () => {
      await store();
      setHasKey(isStored);
      setKey('');
    }).catch(showError);
  return (
    <>
      <FieldRow
        icon="key"
        value={key}
        onChangeText={setKey}
        placeholder={
          hasKey ? either('Key stored (type to replace)', 'Clé enregistrée (saisir pour remplacer)') : name
        }
        accessibilityLabel={name}
        autoCapitalize="none"
        autoCorrect={false}
        secureTextEntry
      />
      <Row>
        <Button
          label={t.saveBtn}
          grow={false}
          loading={saving}
          disabled={!key.trim()}
          onPress={() => change(() => setAnthropicKey(key), true)}
        />
        {hasKey && (
          <Button
            label={either('Delete', 'Effacer')}
            variant="outline"
            grow={false}
            onPress={() => change(clearAnthropicKey, false)}
          />
        )}
      </Row>
    </>
  );
}
