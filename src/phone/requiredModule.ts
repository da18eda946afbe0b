import type { NativeModuleName, NativeModuleTable } from './nativeModules.ts';
import { phone } from './phone.ts';

/** Returns a module that the app can't do without. The home screen asks for each when it starts. */
export function requiredModule<Name extends NativeModuleName>(
  name: Name,
  missingText: string,
): NativeModuleTable[Name] {
  const module = phone().native.get(name);
  if (!module) throw new Error(missingText);
  return module;
}
