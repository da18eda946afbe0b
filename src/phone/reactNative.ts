/**
 * Replaces "react-native": the web version's views, our own where the web version's do nothing, and what else libraries
 * ask for.
 */
export * from 'react-native-web';
export { Modal } from './browser/Modal.tsx';
export { StatusBar } from './browser/StatusBar.tsx';
export { StyleSheet } from './browser/styleSheet.ts';
export { useWindowDimensions } from './browser/windowDimensions.ts';

export const TurboModuleRegistry = {
  get: () => null,
  getEnforcing(name: string): never {
    throw new Error(`There is no native module ${name}`);
  },
};

/** The navigator postpones work until animations end. Here the browser's next idle moment is good enough. */
export const InteractionManager = {
  createInteractionHandle: () => 0,
  clearInteractionHandle() {},
  runAfterInteractions(task?: () => void) {
    const timer = setTimeout(() => task?.());
    return { cancel: () => clearTimeout(timer) };
  },
};
