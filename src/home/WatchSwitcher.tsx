import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from '../app/Icon.tsx';
import { TouchArea } from '../app/kit/TouchArea.tsx';
import { t } from '../app/texts/texts.ts';
import { textSize, useColors } from '../app/theme.tsx';
import type { WatchChoice } from './deviceLinks.ts';
import type { HomeState } from './homeState.ts';

interface WatchSwitcherProps {
  state: HomeState;
  onSelect(choice: WatchChoice): void;
  onPair(): void;
}

/** The watches within reach, when there is a choice, and the way to a further one. */
export function WatchSwitcher({ state, onSelect, onPair }: WatchSwitcherProps) {
  const choices = watchChoices(state);
  return (
    <View style={styles.row}>
      {choices.length > 1 &&
        choices.map((choice) => (
          <SwitcherChip
            key={choice.transport === 'usb' ? choice.deviceName : choice.address}
            icon={choice.transport === 'usb' ? 'link' : 'bluetooth'}
            label={choice.name.replace(/^suunto\s*/i, '')}
            isChosen={isOnShow(choice, state)}
            onPress={() => onSelect(choice)}
          />
        ))}
      <SwitcherChip icon="bluetooth" label={t.homePairWatchPill} isDashed onPress={onPair} />
    </View>
  );
}

const watchChoices = ({ usbWatches, bondedWatches }: HomeState): WatchChoice[] => [
  ...usbWatches.map(({ deviceName, name }): WatchChoice => ({ transport: 'usb', deviceName, name })),
  ...bondedWatches.map(({ address, name }): WatchChoice => ({ transport: 'ble', address, name })),
];

function isOnShow(choice: WatchChoice, state: HomeState): boolean {
  const { overBle, bleAddress, linkedUsb } = state;
  if (choice.transport === 'ble') return overBle && choice.address === bleAddress;
  return !overBle && choice.deviceName === linkedUsb;
}

interface SwitcherChipProps {
  icon: IconName;
  label: string;
  isChosen?: boolean;
  isDashed?: boolean;
  onPress(): void;
}

function SwitcherChip({ icon, label, isChosen, isDashed = false, onPress }: SwitcherChipProps) {
  const colors = useColors();
  const color = isChosen ? '#FFFFFF' : colors.text;
  return (
    <Pressable
      role="button"
      aria-pressed={isChosen}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.chip,
        {
          borderStyle: isDashed ? 'dashed' : 'solid',
          borderColor: isChosen ? colors.primary : colors.borderStrong,
          backgroundColor: isChosen ? colors.primary : hovered ? colors.cardNested : colors.card,
          opacity: pressed ? 0.75 : 1,
        },
      ]}
    >
      <TouchArea y={5} />
      <Icon name={icon} size={13} color={color} />
      <Text numberOfLines={1} style={[styles.label, { color }]}>
        {label}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexShrink: 1, flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 36,
    maxWidth: '100%',
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 999,
  },
  label: { flexShrink: 1, fontSize: textSize.label, fontWeight: '600' },
});
