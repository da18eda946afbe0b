import { showError } from '../app/errors.ts';
import { Chip } from '../app/kit/Chip.tsx';
import { t } from '../app/texts/texts.ts';
import { either } from '../base/language.ts';
import type { GarminDeviceInfo } from '../devices/garmin/garminStorage.ts';
import { ownVolume } from '../devices/garmin/linkedGarmin.ts';
import { garminManualUrlFor } from '../devices/watch/manuals.ts';
import { phone } from '../phone/phone.ts';
import { BesideChips, CardLine, CardLinks, CardRow, CardTitle } from './DeviceLines.tsx';
import { LinkButton } from './LinkButton.tsx';
import { DeviceCard } from './layout.tsx';

interface GarminStorageCardProps {
  info: GarminDeviceInfo;
  /** A card was opened, which the connection doesn't know of. */
  onCard(): void;
}

export function GarminStorageCard({ info, onCard }: GarminStorageCardProps) {
  const { drives } = phone();
  const volume = ownVolume(info);
  return (
    <DeviceCard>
      <CardTitle>{volume?.model || t.garminUnknownModel}</CardTitle>
      {!!volume?.firmwareVersion && (
        <CardLine>{`${t.garminFirmwareLabel} ${volume.firmwareVersion}`}</CardLine>
      )}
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
        <LinkButton
          icon="info"
          label={t.homeManualLink}
          outside
          onPress={() => phone().links.open(garminManualUrlFor(volume?.model))}
        />
      </CardLinks>
    </DeviceCard>
  );
}
