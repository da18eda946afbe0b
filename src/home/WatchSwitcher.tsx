/*
 * Draws a row of chips, one for each watch in reach, ending with the chip that starts pairing. The
 * USB and bonded watches in the Home state are joined into one list of choices, each choice is
 * compared with the current link to mark its chip as picked, and a press hands the whole choice to
 * the caller. Nothing is remembered here, so the picked chip changes only when a new state comes
 * in.
 */
import { Row } from '../app/kit/layout.tsx';
import { PickChip } from '../app/kit/PickChip.tsx';
import { t } from '../app/texts/texts.ts';
import type { WatchChoice } from './deviceLinks.ts';
import type { HomeState } from './homeState.ts';

interface WatchSwitcherProps {
  state: HomeState;
  onSelect(choice: WatchChoice): void;
  onPair(): void;
}

/** The watches within reach, when there is more than one, and a button to pair another. */
export function WatchSwitcher({ state, onSelect, onPair }: WatchSwitcherProps) {
  const choices = watchChoices(state);
  return (
    <Row style={{ flexShrink: 1 }}>
      {choices.length > 1 &&
        choices.map((choice) => (
          <PickChip
            key={choice.transport === 'usb' ? choice.deviceName : choice.address}
            icon={choice.transport === 'usb' ? 'link' : 'bluetooth'}
            label={choice.name.replace(/^suunto\s*/i, '')}
            picked={isOnShow(choice, state)}
            onPress={() => onSelect(choice)}
          />
        ))}
      <PickChip icon="bluetooth" label={t.homePairWatchPill} onPress={onPair} />
    </Row>
  );
}

/**
 * USB watches come first. The lists are joined without looking for duplicates, so a watch present
 * in both gets two chips.
 */
const watchChoices = ({ usbWatches, bondedWatches }: HomeState): WatchChoice[] => [
  ...usbWatches.map(({ deviceName, name }): WatchChoice => ({ transport: 'usb', deviceName, name })),
  ...bondedWatches.map(({ address, name }): WatchChoice => ({ transport: 'ble', address, name })),
];

/**
 * The transport has to match as well as the identifier: while overBle is true no USB chip is
 * picked, even if linkedUsb still names a device.
 */
function isOnShow(choice: WatchChoice, state: HomeState): boolean {
  const { overBle, bleAddress, linkedUsb } = state;
  if (choice.transport === 'ble') return overBle && choice.address === bleAddress;
  return !overBle && choice.deviceName === linkedUsb;
}
