import type { NativeModuleName, NativeModuleTable } from './nativeModules.ts';
import { phone } from './phone.ts';

/** A module that the app can't do without; Home asks for each as it starts. */
export function requiredModule<Name extends NativeModuleName>(
  name: Name,
  missingText: string,
): NativeModuleTable[Name] {
  const module = phone().native.get(name);
  if (!module) throw new Error(missingText);
  return module;
}
