/*
 * Lets the user choose between ready-made replies and Claude, and manage the API key that Claude
 * needs. The stored backend is the one source for the summary, the switch and the presence of
 * KeyForm, which is mounted only while the backend is 'claude'. KeyForm keeps its own state and
 * learns only whether a key is stored, not the key itself.
 */
import { useState } from 'react';
import { showError } from '../../../app/errors.ts';
import { FieldRow } from '../../../app/kit/FieldRow.tsx';
import { SwitchLine } from '../../../app/kit/SwitchLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { useBusy } from '../../../app/useBusy.ts';
import { useReadOnFocus } from '../../../app/useReadOnFocus.ts';
import { useStoredChoice } from '../../../app/useStoredChoice.ts';
import { either } from '../../../base/language.ts';
import {
  type ChatBackend,
  clearAnthropicKey,
  getChatBackend,
  hasAnthropicKey,
  setAnthropicKey,
  setChatBackend,
} from '../../../health/coach/chatBackend.ts';
import { SaveButtons } from '../dialogs/ServiceDialog.tsx';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';

/**
 * A fixed number that appears in the summary and in the text below. Nothing here counts the
 * workouts, so it has to be changed by hand when their number changes.
 */
const SAMPLE_WORKOUT_COUNT = 55;

/** Who answers in the coach's chat. */
export function CoachSection(frame: SectionFrame) {
  const [backend, setBackend] = useStoredChoice<ChatBackend>(getChatBackend, setChatBackend, 'canned');
  // The switch knows only on and off, so the backend is turned into a boolean here and back into
  // 'claude' or 'canned' in onValueChange. A third backend would show as off.
  const isModel = backend === 'claude';
  const title = either('Chat with an AI coach', 'Discuter avec un coach IA');
  const replies = isModel
    ? either('Replies from Claude', 'Réponses de Claude')
    : either('Ready-made replies', 'Réponses toutes faites');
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
          'When this is off, the coach gives a few ready-made replies. When it is on, Claude replies: it receives what you write, and today’s fitness, fatigue and freshness. You need an API key from Anthropic’s developer console, which a Claude subscription doesn’t include. A chat costs a few cents.',
          'Désactivé, le coach donne quelques réponses toutes faites. Activé, c’est Claude qui répond : il reçoit ce que vous écrivez, ainsi que votre condition physique, votre fatigue et votre fraîcheur du jour. Il faut une clé API de la console développeur d’Anthropic, qu’un abonnement Claude n’inclut pas. Une discussion coûte quelques centimes.',
        )}
      </Words>
      <SwitchLine
        accent
        label={either('Claude replies', 'Claude répond')}
        a11yLabel={title}
        value={isModel}
        onValueChange={(on) => setBackend(on ? 'claude' : 'canned')}
      />
      {isModel && <KeyForm />}
      <Words as="strong" level={3}>
        {either('Workouts', 'Séances')}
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

/**
 * Saving and deleting share one path, change(), and one busy flag. Turning the switch off unmounts
 * the form, and a half-typed key is lost with it.
 */
function KeyForm() {
  // A boolean is enough here: it chooses the placeholder and decides whether SaveButtons gets an
  // onDelete.
  const [hasKey, setHasKey] = useReadOnFocus(hasAnthropicKey, false);
  // Holds only what is being typed. It starts empty even when a key is stored, so the placeholder
  // has to tell the user that there is one.
  const [key, setKey] = useState('');
  const [saving, save] = useBusy();
  const name = either('Anthropic API key', 'Clé API Anthropic');
  // isStored is what hasKey becomes if store succeeds: true for saving, false for deleting. It
  // lets the form update without asking the key store again.
  const change = (store: () => Promise<void>, isStored: boolean) =>
    save(async () => {
      // Must come before the two setters. If it rejects, they are skipped: hasKey still tells the
      // truth, and the typed key stays in the field for another try.
      await store();
      setHasKey(isStored);
      // An empty field brings the placeholder back into view and disables saving, since key.trim()
      // is then empty.
      setKey('');
    }).catch(showError);
  return (
    <>
      <FieldRow
        icon="key"
        value={key}
        onChangeText={setKey}
        placeholder={
          hasKey
            ? either(
                'Key saved. Type another to replace it.',
                'Clé enregistrée. Saisissez-en une autre pour la remplacer.',
              )
            : name
        }
        accessibilityLabel={name}
        secureTextEntry
      />
      <SaveButtons
        saving={saving}
        disabled={!key.trim()}
        onSave={() => change(() => setAnthropicKey(key), true)}
        onDelete={hasKey ? () => change(clearAnthropicKey, false) : undefined}
      />
    </>
  );
}
