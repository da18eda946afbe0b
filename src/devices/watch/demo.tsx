/*
 * Supplies the made-up watches of demo mode and the choice between them. The list is built once
 * from the model table; the provider joins two stored preferences with the matching device and
 * shares them through a context, which useDemo reads. Changes go through the setters in that same
 * value.
 */
import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { useLastingChoice } from '../../app/storedChoice.ts';
import type { DeviceInfo } from '../../phone/modules/ambitUsb.ts';
import { flag, preference } from '../../phone/preferences.ts';
import { USUAL_MODEL, watchModels } from './models.ts';

/** A made-up watch. Its `model` is a name that people know. */
export interface DemoDevice extends DeviceInfo {
  /** The codename. */
  variant: string;
  isDedozev: boolean;
}

/**
 * Models without demo data are left out.
 */
export const DEMO_DEVICES: readonly DemoDevice[] = watchModels.flatMap(([variant, { name, family, demo }]) =>
  demo
    ? [{ variant, name, model: name.replace('Suunto ', ''), ...demo, isDedozev: family === 'dedozev' }]
    : [],
);

/**
 * The usual model must have demo data, or reading its variant below would throw while the module
 * loads.
 */
const USUAL = DEMO_DEVICES.find((device) => device.variant === USUAL_MODEL)!;

/**
 * An unknown or missing variant gives the usual watch, so the device's variant can differ from the
 * stored one.
 */
export const demoDeviceFor = (variant?: string): DemoDevice =>
  DEMO_DEVICES.find((device) => device.variant === variant) ?? USUAL;

interface DemoValue {
  enabled: boolean;
  variant: string;
  device: DemoDevice;
  setEnabled(enabled: boolean): void;
  setVariant(variant: string): void;
}

/**
 * Outside a provider, demo mode is off and the setters do nothing.
 */
const DemoContext = createContext<DemoValue>({
  enabled: false,
  variant: USUAL.variant,
  device: USUAL,
  setEnabled: () => {},
  setVariant: () => {},
});

const demoEnabled = preference('corvell:demo:enabled', flag, false);
const demoVariant = preference(
  'corvell:demo:variant',
  { read: (text: string) => text || undefined, write: (variant: string) => variant },
  USUAL.variant,
);

/** Demo mode: the app shows a made-up watch as if it were connected. */
export function DemoProvider({ children }: { children: ReactNode }) {
  const [enabled, setEnabled] = useLastingChoice(demoEnabled);
  const [variant, setVariant] = useLastingChoice(demoVariant);
  const value = useMemo(
    () => ({ enabled, variant, device: demoDeviceFor(variant), setEnabled, setVariant }),
    [enabled, variant, setEnabled, setVariant],
  );
  return <DemoContext value={value}>{children}</DemoContext>;
}

export const useDemo = (): DemoValue => useContext(DemoContext);
