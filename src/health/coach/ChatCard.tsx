import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useAppNavigation } from '../../app/routes.ts';
import { cornerRadius, useColors } from '../../app/theme.tsx';
import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { type ChatBackend, getChatBackend, hasAnthropicKey } from './chatBackend.ts';
import type { Coach } from './coach.ts';
import type { ChatMessage } from './coachReplies.ts';
import { SUGGESTIONS } from './writtenAnswers.ts';

/** The conversation with the coach. */
export function ChatCard({ coach }: { coach: Coach }) {
  const { messages, isReplying, data } = useStore(coach);
  const [backend] = useReadOnFocus<ChatBackend>(getChatBackend, 'canned');
  const [hasKey] = useReadOnFocus(hasAnthropicKey, false);
  const [text, setText] = useState('');
  const send = () => {
    if (coach.send(text, backend)) setText('');
  };
  return (
    <Card>
      <Stack gap={12}>
        <ChatHeader isModel={backend === 'claude'} hasKey={hasKey} />
        {!messages.length && backend === 'claude' && hasKey && data.readiness && (
          <Words tone="muted">
            {either(
              'Ask about today: I know your fitness, fatigue and freshness, but not your individual activities.',
              'Posez une question sur aujourd’hui : je connais votre condition physique, votre fatigue et votre fraîcheur, mais pas le détail de vos activités.',
            )}
          </Words>
        )}
        {messages.length > 0 && (
          <View role="log" style={styles.messages}>
            {messages.map((message, i) => (
              <Bubble key={i} {...message} />
            ))}
          </View>
        )}
        {isReplying ? (
          <BusyLine text={either('The coach is writing…', 'Le coach écrit…')} />
        ) : (
          <Row>
            {SUGGESTIONS.map((suggestion) => (
              <PickChip key={suggestion} label={suggestion} onPress={() => setText(suggestion)} />
            ))}
          </Row>
        )}
        <Row>
          <View style={styles.question}>
            <FieldRow
              value={text}
              onChangeText={setText}
              placeholder={either('Ask anything…', 'Une question ?')}
              returnKeyType="send"
              submitBehavior="submit"
              onSubmitEditing={send}
            />
          </View>
          <Button
            label={either('Send', 'Envoyer')}
            grow={false}
            disabled={isReplying || !text.trim()}
            onPress={send}
          />
        </Row>
      </Stack>
    </Card>
  );
}

function ChatHeader({ isModel, hasKey }: { isModel: boolean; hasKey: boolean }) {
  const navigation = useAppNavigation();
  const withoutModel = either(
    'Ready-made answers. For real ones, turn on the AI chat in Settings → Coach.',
    'Réponses toutes faites. Pour de vraies réponses, activez la discussion avec l’IA dans Paramètres → Coach.',
  );
  const withModel = hasKey
    ? either('AI chat is on', 'Discussion avec l’IA activée')
    : either(
        'The AI chat needs your API key: add it in Settings → Coach.',
        'La discussion avec l’IA demande votre clé API : ajoutez-la dans Paramètres → Coach.',
      );
  return (
    <Row wrap={false} spread>
      <Stack gap={2} style={styles.field}>
        <Words as="heading" level={2}>
          Coach
        </Words>
        <Words as="small" tone="muted">
          {isModel ? withModel : withoutModel}
        </Words>
      </Stack>
      <IconButton
        icon="settings"
        label={either('Coach settings', 'Paramètres du coach')}
        onPress={() => navigation.navigate('Settings', { section: 'coach' })}
      />
    </Row>
  );
}

function Bubble({ role, text }: ChatMessage) {
  const colors = useColors();
  const isMine = role === 'me';
  return (
    <View
      style={[
        styles.bubble,
        isMine
          ? { alignSelf: 'flex-end', backgroundColor: colors.primary }
          : { alignSelf: 'flex-start', backgroundColor: colors.cardNested },
      ]}
    >
      <Words selectable style={isMine && styles.mine}>
        {text}
      </Words>
    </View>
  );
}

const styles = StyleSheet.create({
  messages: { gap: 8 },
  field: { flex: 1 },
  question: { flexGrow: 1, flexShrink: 1, flexBasis: 150 },
  bubble: { maxWidth: '85%', paddingVertical: 9, paddingHorizontal: 13, borderRadius: cornerRadius.card },
  mine: { color: '#FFFFFF' },
});
