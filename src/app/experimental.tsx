import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { useStore } from '../base/store.ts';
import { phone } from '../phone/phone.ts';
import {
  createMenuFeatures,
  EXP_FEATURES,
  type MenuFeature,
  type MenuFeatures,
  NO_FEATURES,
} from './menuFeatures.ts';

interface ExperimentalValue {
  features: MenuFeatures;
  setFeature(feature: MenuFeature, on: boolean): void;
  anyEnabled: boolean;
}

const ExperimentalContext = createContext<ExperimentalValue>({
  features: NO_FEATURES,
  setFeature: () => {},
  anyEnabled: false,
});

export function ExperimentalProvider({ children }: { children: ReactNode }) {
  const [switches] = useState(createMenuFeatures);
  useEffect(() => {
    switches.load();
  }, [switches]);
  const stored = useStore(switches);
  const features = useMemo(() => forDevices(stored), [stored]);
  const value = useMemo(
    () => ({
      features,
      setFeature: switches.setFeature,
      anyEnabled: EXP_FEATURES.some((feature) => features[feature]),
    }),
    [features, switches],
  );
  return <ExperimentalContext value={value}>{children}</ExperimentalContext>;
}

/** Without its device, a feature is off, whatever was chosen: the choice may have come with a backup. */
const forDevices = (features: MenuFeatures): MenuFeatures => ({
  ...features,
  magene: features.magene && phone().native.get('MageneBle') !== undefined,
  smartSensor: features.smartSensor && phone().native.get('AmbitSmartSensor') !== undefined,
});

export const useExperimental = (): ExperimentalValue => useContext(ExperimentalContext);
