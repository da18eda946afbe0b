import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { flag, preference } from '../phone/preferences.ts';
import { useStoredChoice } from './storedChoice.ts';

/** A made-up watch. Beyond `variant` and `isDedozev` its fields are those of a real one. */
export interface DemoDevice {
  variant: string;
  name: string;
  model: string;
  serial: string;
  fwVersion: string;
  hwVersion: string;
  /** percent */
  battery: number;
  isDedozev: boolean;
}

const EMU: DemoDevice = {
  variant: 'Emu',
  name: 'Suunto Ambit3 Peak',
  model: 'Ambit3 Peak',
  serial: 'A30E115119001200',
  fwVersion: '2.5.11',
  hwVersion: '71.2.0',
  battery: 87,
  isDedozev: false,
};

export const DEMO_DEVICES: readonly DemoDevice[] = [
  EMU,
  {
    variant: 'Finch',
    name: 'Suunto Ambit3 Sport',
    model: 'Ambit3 Sport',
    serial: 'A30F215220002100',
    fwVersion: '2.5.11',
    hwVersion: '71.2.0',
    battery: 64,
    isDedozev: false,
  },
  {
    variant: 'Ibisbill',
    name: 'Suunto Ambit3 Run',
    model: 'Ambit3 Run',
    serial: 'A30R315321003200',
    fwVersion: '2.5.11',
    hwVersion: '71.2.0',
    battery: 72,
    isDedozev: false,
  },
  {
    variant: 'Kaka',
    name: 'Suunto Ambit3 Vertical',
    model: 'Ambit3 Vertical',
    serial: 'A30V415422004300',
    fwVersion: '2.5.11',
    hwVersion: '72.1.0',
    battery: 55,
    isDedozev: false,
  },
  {
    variant: 'Jabiru',
    name: 'Suunto Traverse',
    model: 'Traverse',
    serial: 'A50J515523005400',
    fwVersion: '2.0.22',
    hwVersion: '73.1.0',
    battery: 91,
    isDedozev: false,
  },
  {
    variant: 'Loon',
    name: 'Suunto Traverse Alpha',
    model: 'Traverse Alpha',
    serial: 'A50L615624006500',
    fwVersion: '2.0.22',
    hwVersion: '73.2.0',
    battery: 40,
    isDedozev: false,
  },
  {
    variant: 'Hoopoe',
    name: 'Dedozev',
    model: 'Dedozev',
    serial: 'A70H715725007600',
    fwVersion: '1.6.30',
    hwVersion: '80.1.0',
    battery: 78,
    isDedozev: true,
  },
];

export const demoDeviceFor = (variant?: string): DemoDevice =>
  DEMO_DEVICES.find((device) => device.variant === variant) ?? EMU;

interface DemoValue {
  enabled: boolean;
  variant: string;
  device: DemoDevice;
  setEnabled(enabled: boolean): void;
  setVariant(variant: string): void;
}

const DemoContext = createContext<DemoValue>({
  enabled: false,
  variant: EMU.variant,
  device: EMU,
  setEnabled: () => {},
  setVariant: () => {},
});

const demoEnabled = preference('corvell:demo:enabled', flag, false);
const demoVariant = preference(
  'corvell:demo:variant',
  { read: (text: string) => text || undefined, write: (variant: string) => variant },
  EMU.variant,
);

/** Demo mode: the app shows a made-up watch as if it were connected. */
export function DemoProvider({ children }: { children: ReactNode }) {
  const [enabled, setEnabled] = useStoredChoice(demoEnabled);
  const [variant, setVariant] = useStoredChoice(demoVariant);
  const value = useMemo(
    () => ({ enabled, variant, device: demoDeviceFor(variant), setEnabled, setVariant }),
    [enabled, variant, setEnabled, setVariant],
  );
  return <DemoContext value={value}>{children}</DemoContext>;
}

export const useDemo = (): DemoValue => useContext(DemoContext);
