/** Stands in for "react-native": the web's views, our own where the web's do nothing, and what libraries ask for beyond them. */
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

/** The navigator defers work until its animations end; a browser's idle moment does as well. */
export const InteractionManager = {
  createInteractionHandle: () => 0,
  clearInteractionHandle() {},
  runAfterInteractions(task?: () => void) {
    const timer = setTimeout(() => task?.());
    return { cancel: () => clearTimeout(timer) };
  },
};
