/*
 * Renders the home card for Garmin storage that is already open, from the info its parent passes
 * in. devicesOf turns that info into a list, and the list is walked twice: once for names and
 * firmware, once for manual links. While no memory card is known, the card can also ask the phone
 * to add one, and it reports success through onCard so that the parent can link again.
 */
import { showError } from '../app/errors.ts';
import { Chip } from '../app/kit/Chip.tsx';
import { Stack } from '../app/kit/layout.tsx';
import { t } from '../app/texts/texts.ts';
import { either } from '../base/language.ts';
import type { GarminDeviceInfo, GarminVolume } from '../devices/garmin/garminStorage.ts';
import { devicesOf } from '../devices/garmin/linkedGarmin.ts';
import { garminManualUrlFor } from '../devices/watch/manuals.ts';
import { phone } from '../phone/phone.ts';
import { BesideChips, CardLine, CardLinks, CardRow, CardTitle } from './DeviceLines.tsx';
import { LinkButton } from './LinkButton.tsx';
import { DeviceCard } from './layout.tsx';

/**
 * HomeScreen passes hub.linkAgain as onCard, so info is replaced from outside; the card keeps no
 * state of its own.
 */
interface GarminStorageCardProps {
  info: GarminDeviceInfo;
  /** Called when a memory card was opened, because the connection doesn't notice that. */
  onCard(): void;
}

export function GarminStorageCard({ info, onCard }: GarminStorageCardProps) {
  // drives can be missing on a phone, hence the optional call in the memory card button. There,
  // add() counts as a success only when it yields a kind: an empty result does nothing, and a
  // rejection goes to showError.
  const { drives } = phone();
  const devices = devicesOf(info);
  // An empty model falls back to the text for an unknown one. With two devices the name is also
  // added to each manual link, to tell the links apart.
  const nameOf = ({ model }: GarminVolume) => model || t.garminUnknownModel;
  return (
    <DeviceCard>
      <Stack gap={8}>
        {devices.map((device) => (
          <Stack key={device.volumeIndex} gap={0}>
            <CardTitle>{nameOf(device)}</CardTitle>
            {!!device.firmwareVersion && (
              <CardLine>{`${t.garminFirmwareLabel} ${device.firmwareVersion}`}</CardLine>
            )}
          </Stack>
        ))}
      </Stack>
      <CardRow>
        <BesideChips>
          <CardLine>{info.hasSdCard ? t.garminSdCardPresent : t.garminSdCardAbsent}</CardLine>
        </BesideChips>
        <Chip icon="check" label={t.homeDeviceConnectedStatus} />
      </CardRow>
      <CardLinks>
        {drives?.has('garmin') && !info.hasSdCard && (
          <LinkButton
            icon="link"
            label={either('Open its memory card', 'Ouvrir sa carte mémoire')}
            onPress={() => drives.add().then((kind) => kind && onCard(), showError)}
          />
        )}
        {devices.map((device) => (
          <LinkButton
            key={device.volumeIndex}
            icon="info"
            label={devices.length > 1 ? `${t.homeManualLink} – ${nameOf(device)}` : t.homeManualLink}
            outside
            onPress={() => phone().links.open(garminManualUrlFor(device.model))}
          />
        ))}
      </CardLinks>
    </DeviceCard>
  );
}
