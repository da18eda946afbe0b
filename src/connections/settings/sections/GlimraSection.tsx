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
    summary={either('Glimra sync · food search key', 'Synchro Glimra · clé de recherche d’aliments')}
    {...frame}
  >
    <StoreForm />
    <FoodKeyForm />
  </SettingsSection>
);

function StoreForm() {
  const [config] = useReadOnFocus(getGlimraSyncCfg, null);
  const [typed, type] = useTypedServer(config);
  const [saving, save] = useBusy();
  const onSave = () =>
    save(async () => {
      const server = serverOf(typed);
      await setGlimraSyncCfg(server);
      showAlert(
        'Glimra',
        server
          ? either('Glimra sync saved.', 'Synchro Glimra enregistrée.')
          : either('Glimra sync removed (this device only).', 'Synchro Glimra effacée (local uniquement).'),
      );
    }).catch(showError);
  return (
    <>
      <Words as="strong" level={3}>
        {either('Glimra sync', 'Synchro Glimra')}
      </Words>
      <Words tone="muted">
        {either(
          'With a store of your own, such as a NAS, the logs of all your devices become one. Leave both blank to log on this device only.',
          'Avec un stockage à vous, par exemple un NAS, les notes de tous vos appareils n’en font qu’une. Laissez vide pour noter sur cet appareil seulement.',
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

function FoodKeyForm() {
  const [key, setKey] = useReadOnFocus(getUsdaApiKey, '');
  const onSave = async () => {
    try {
      await setUsdaApiKey(key);
      showAlert(
        'Glimra',
        key.trim()
          ? either('USDA key saved.', 'Clé USDA enregistrée.')
          : either('USDA key removed.', 'Clé USDA effacée.'),
      );
    } catch (error) {
      showError(error);
    }
  };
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
          'Generic foods come from USDA FoodData Central. Without your own key a shared one is used where this app’s server has one, limited to about 30 searches an hour. The key is free and stays on this phone.',
          'Les aliments génériques viennent d’USDA FoodData Central. Sans clé personnelle, une clé partagée sert si le serveur de l’app en a une, limitée à environ 30 recherches par heure. La clé est gratuite et reste sur ce téléphone.',
        )}
      </Words>
      <FieldRow
        icon="key"
        value={key}
        onChangeText={setKey}
        placeholder={either('USDA API key (optional)', 'Clé API USDA (facultative)')}
        autoCapitalize="none"
        autoCorrect={false}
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
