import { AppRegistry } from 'react-native';
import { DialogHost } from './app/DialogHost.tsx';
import { isFrench } from './base/language.ts';
import { DemoProvider } from './devices/watch/demo.tsx';
import { watchBack } from './phone/browser/back.ts';
import { browserPhone } from './phone/browser/browserPhone.ts';
import { watchFocusKeys } from './phone/browser/focusKeys.ts';
import { keepForOffline } from './phone/browser/offline.ts';
import { installPhone } from './phone/phone.ts';
import { applyServedSettings } from './phone/serviceAddresses.ts';
import { ON_DESK, virtualModules } from './virtual/desk.ts';
import { modulesWithoutDesk } from './virtual/idleModules.ts';

const place = (id: string) => document.getElementById(id)!;

applyServedSettings(JSON.parse(place('served-settings').textContent || '{}'));
const modules = window.name === ON_DESK ? virtualModules() : modulesWithoutDesk('bluetooth' in navigator);
installPhone(browserPhone(modules));
watchBack();
watchFocusKeys();
// Tells screen readers how to pronounce the texts.
document.documentElement.lang = isFrench ? 'fr' : 'en';

// The app chooses its language while it loads, so the phone has to be installed first.
const { App } = await import('./app/App.tsx');
AppRegistry.registerComponent('Talvor', () => () => (
  <>
    <DemoProvider>
      <App />
    </DemoProvider>
    <DialogHost />
  </>
));
AppRegistry.runApplication('Talvor', { rootTag: place('root') });
keepForOffline();
