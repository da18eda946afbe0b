import { useState } from 'react';
import { either } from '../base/language.ts';
import { useStore } from '../base/store.ts';
import { phone } from '../phone/phone.ts';
import { messageOf } from './errors.ts';
import { Button } from './kit/Button.tsx';
import { FieldRow } from './kit/FieldRow.tsx';
import { Section } from './kit/Section.tsx';
import { StatusLine } from './kit/StatusLine.tsx';
import { useBusy } from './useBusy.ts';

/** Where the app's server asks for its key, the place to enter it. */
export function AccessKeyCard() {
  const { serverAccess } = phone();
  const { lacksKey } = useStore(serverAccess.state);
  const [typed, setTyped] = useState('');
  const [fault, setFault] = useState('');
  const [isAsking, ask] = useBusy();
  if (!lacksKey) return null;
  const enter = () =>
    ask(() => serverAccess.enterKey(typed).then(phone().restart, (error) => setFault(messageOf(error))));
  return (
    <Section
      icon="key"
      title={either('Enter the app’s key', 'Saisissez la clé de l’app')}
      description={either(
        'Without it, this device gets no weather or other services. The computer that the app comes from shows an address for other devices when the app starts there: paste it here, or type the key at its end.',
        'Sans elle, cet appareil n’a ni météo ni autres services. L’ordinateur d’où vient l’app affiche au démarrage une adresse pour les autres appareils : collez-la ici, ou tapez la clé qui la termine.',
      )}
    >
      <FieldRow
        icon="key"
        value={typed}
        onChangeText={setTyped}
        placeholder={either('Key or address', 'Clé ou adresse')}
        autoCapitalize="none"
        autoCorrect={false}
        onSubmitEditing={enter}
      />
      <Button label="OK" loading={isAsking} disabled={!typed.trim()} onPress={enter} />
      {!!fault && <StatusLine text={fault} tone="alert" />}
    </Section>
  );
}
