import { either } from '../base/language.ts';
import { Button } from './kit/Button.tsx';
import { useAppNavigation } from './routes.ts';

/** Opens the settings in which intervals.icu is connected. */
export function ConnectionsButton() {
  const navigation = useAppNavigation();
  return (
    <Button
      label={either('Open Settings → Connections', 'Ouvrir Paramètres → Connexions')}
      grow={false}
      onPress={() => navigation.navigate('Settings', { section: 'connections' })}
    />
  );
}
