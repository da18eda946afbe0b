import { showError } from '../app/errors.ts';
import { TextLink } from '../app/kit/TextLink.tsx';
import { either } from '../base/language.ts';
import { phone } from '../phone/phone.ts';

/** Lets the person show the phone a device that it can't see by itself. */
export const openDrive = (onOpened: () => void): void => {
  phone()
    .drives?.open()
    .then((kind) => kind && onOpened(), showError);
};

/** Beside one that is open already. */
export const OpenAnotherDevice = ({ onOpened }: { onOpened(): void }) =>
  phone().drives && (
    <TextLink
      label={either('Open another plugged-in device', 'Ouvrir un autre appareil branché')}
      onPress={() => openDrive(onOpened)}
    />
  );
