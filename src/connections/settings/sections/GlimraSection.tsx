/*
 * Groups two independent forms in one section: the server through which devices exchange the
 * Glimra log, and the USDA key for the food search. Each form reads its stored value, keeps its
 * own draft and has its own Save button, so saving one leaves the other's draft alone. Both
 * confirm with an alert and send errors to showError.
 */
import { showError } from '../../../app/errors.ts';
import { Button } from '../../../app/kit/Button.tsx';
import { FieldRow } from '../../../app/kit/FieldRow.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { t } from '../../../app/texts/texts.ts';
import { useBusy } from '../../../app/useBusy.ts';
import { useReadOnFocus } from '../../../app/useReadOnFocus.ts';
import { either } from '../../../base/language.ts';
import { getUsdaApiKey, setUsdaApiKey } from '../../../health/glimra/foodSearch.ts';
import { getGlimraSyncCfg, setGlimraSyncCfg } from '../../../health/glimra/glimraServer.ts';
import { showAlert } from '../../../phone/dialogs.ts';
import { phone } from '../../../phone/phone.ts';
import { serviceAddress } from '../../../phone/serviceAddresses.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';
import { ServerFields, serverOf, useTypedServer } from './ServerFields.tsx';

/** The user's own store of the Glimra log, and the key for the food search. */
export const GlimraSection = (frame: SectionFrame) => (
  <SettingsSection
    title="Glimra"
    icon="glimra"
    summary={either('Your other devices · food search', 'Vos autres appareils · recherche d’aliments')}
    {...frame}
  >
    <StoreForm />
    <FoodKeyForm />
  </SettingsSection>
);

/**
 * Has no delete button: emptying both fields and saving is the way to return to this device only.
 */
function StoreForm() {
  // The setter isn't taken, because the stored config serves only as input for the typed fields
  // and nothing else in the form shows it.
  const [config] = useReadOnFocus(getGlimraSyncCfg, null);
  const [typed, type] = useTypedServer(config);
  const [saving, save] = useBusy();
  // The alert comes after the awaited write, so it appears only once the change is stored. If the
  // write fails, the alert is skipped and the catch hands the error to showError.
  const onSave = () =>
    save(async () => {
      // A falsy result means that no server was entered. It is stored all the same, which ends the
      // use of a store, and it selects the second message.
      const server = serverOf(typed);
      await setGlimraSyncCfg(server);
      showAlert(
        'Glimra',
        server
          ? either('Your Glimra store is saved.', 'Votre stockage Glimra est enregistré.')
          : either('Glimra now stays on this device.', 'Glimra reste maintenant sur cet appareil.'),
      );
    }).catch(showError);
  return (
    <>
      <Words as="strong" level={3}>
        {either('Your other devices', 'Vos autres appareils')}
      </Words>
      <Words tone="muted">
        {either(
          'Through a store of your own, such as a NAS, your devices exchange what you logged yesterday and today. Leave both fields empty to keep everything on this device.',
          'Par votre propre stockage, un NAS par exemple, vos appareils échangent ce que vous avez noté hier et aujourd’hui. Laissez les deux champs vides pour tout garder sur cet appareil.',
        )}
      </Words>
      <ServerFields
        typed={typed}
        onType={type}
        example="https://my-nas.local/glimra/sync.php"
        addressName={either('Glimra store address', 'Adresse du stockage Glimra')}
        tokenName={either('Glimra token', 'Jeton Glimra')}
      />
      <Button label={t.saveBtn} loading={saving} onPress={onSave} />
    </>
  );
}

/**
 * Unlike the form above, this one has a single piece of state, which is both the stored key and
 * the draft. The key is read back into the field, where secureTextEntry masks it.
 */
function FoodKeyForm() {
  // Typing overwrites the value that was read, so after a save the field already shows what was
  // stored and needs no new read.
  const [key, setKey] = useReadOnFocus(getUsdaApiKey, '');
  // Save is never disabled, because an empty field is a valid input: it deletes the key, and the
  // alert then says so. The key is free of useBusy, so errors are caught here with try and the
  // button shows no loading state.
  const onSave = async () => {
    try {
      await setUsdaApiKey(key);
      showAlert(
        'Glimra',
        key.trim()
          ? either('USDA key saved.', 'Clé USDA enregistrée.')
          : either('USDA key deleted.', 'Clé USDA supprimée.'),
      );
    } catch (error) {
      showError(error);
    }
  };
  // The path is appended with its own slash, so the service address must not end with one. Opening
  // a link can fail, and the error is then shown to the user.
  const openSignUp = () =>
    phone()
      .links.open(`${serviceAddress('foodDataCentralSite')}/api-key-signup`)
      .catch(showError);
  return (
    <>
      <Words as="strong" level={3}>
        {either('Food search', 'Recherche d’aliments')}
      </Words>
      <Words tone="muted">
        {either(
          'Plain foods, such as a banana, come from USDA FoodData Central, which requires a key. It is free and stays on this device. If you don’t enter one, the app uses its server’s key, if there is one.',
          'Les aliments simples, comme une banane, viennent d’USDA FoodData Central, qui demande une clé. Elle est gratuite et reste sur cet appareil. Si vous n’en saisissez pas, l’app utilise celle de son serveur, s’il en a une.',
        )}
      </Words>
      <FieldRow
        icon="key"
        value={key}
        onChangeText={setKey}
        placeholder={either('USDA API key (optional)', 'Clé API USDA (facultative)')}
        secureTextEntry
      />
      <Row>
        <Button
          label={either('Get a free key', 'Obtenir une clé gratuite')}
          variant="outline"
          onPress={openSignUp}
        />
        <Button
          label={t.saveBtn}
          accessibilityLabel={either('Save USDA key', 'Enregistrer la clé USDA')}
          onPress={onSave}
        />
      </Row>
    </>
  );
}
