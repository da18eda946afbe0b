import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { useStore } from '../base/store.ts';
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
  const features = useStore(switches);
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

export const useExperimental = (): ExperimentalValue => useContext(ExperimentalContext);
