import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { useStore } from '../base/store.ts';
import {
  createExperimentalFeatures,
  EXP_FEATURES,
  type ExpFeature,
  type ExpFeatures,
} from './experimentalFeatures.ts';

interface ExperimentalValue {
  features: ExpFeatures;
  setFeature(feature: ExpFeature, on: boolean): void;
  anyEnabled: boolean;
}

const ExperimentalContext = createContext<ExperimentalValue>({
  features: {
    intervals: false,
    appZone: false,
    smartSensor: false,
    coach: false,
    workoutCalendar: false,
    magene: false,
  },
  setFeature: () => {},
  anyEnabled: false,
});

export function ExperimentalProvider({ children }: { children: ReactNode }) {
  const [switches] = useState(createExperimentalFeatures);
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
