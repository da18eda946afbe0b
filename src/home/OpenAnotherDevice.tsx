import { showError } from '../app/errors.ts';
import { TextLink } from '../app/kit/TextLink.tsx';
import { either } from '../base/language.ts';
import { phone } from '../phone/phone.ts';

/** Lets the user open a device that the phone can't detect by itself. */
export const openDrive = (onOpened: () => void): void => {
  phone()
    .drives?.open()
    .then((kind) => kind && onOpened(), showError);
};

/** Shown when one is already open. */
export const OpenAnotherDevice = ({ onOpened }: { onOpened(): void }) =>
  phone().drives && (
    <TextLink
      label={either('Open another plugged-in device', 'Ouvrir un autre appareil branché')}
      onPress={() => openDrive(onOpened)}
    />
  );
