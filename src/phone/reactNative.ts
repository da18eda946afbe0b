/** Stands in for "react-native": the web's views, and what libraries ask for beyond them. */
export * from 'react-native-web';

export const TurboModuleRegistry = {
  get: () => null,
  getEnforcing(name: string): never {
    throw new Error(`There is no native module ${name}`);
  },
};
