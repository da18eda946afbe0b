import { Button } from '../app/kit/Button.tsx';
import { useAppNavigation } from '../app/routes.ts';
import { either } from '../base/language.ts';

/** Opens the settings in which intervals.icu is connected. */
export function SettingsButton() {
  const navigation = useAppNavigation();
  return (
    <Button
      label={either('Open Settings → Connections', 'Ouvrir Paramètres → Connexions')}
      grow={false}
      onPress={() => navigation.navigate('Settings', { section: 'connections' })}
    />
  );
}
