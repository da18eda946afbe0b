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

/** A field for the app's key. Shown when the app's server asks for it. */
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
        'Without it, this device gets no weather or other services. When you start the app on your computer, it shows an address for other devices there: paste that address here, or type the key at its end.',
        'Sans elle, cet appareil n’a accès ni à la météo ni aux autres services. Quand vous lancez l’app sur votre ordinateur, elle y affiche une adresse pour les autres appareils : collez-la ici, ou saisissez la clé qui la termine.',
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
