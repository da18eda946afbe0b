/*
 * Delivers events synchronously: `on` stores a listener under its event, and `emit` calls the
 * listeners of that event in the order they were added.
 */
import type { ModuleEvents } from '../phone/nativeModules.ts';

export interface EventSource<Events> extends ModuleEvents<Events> {
  emit<Name extends keyof Events>(event: Name, payload: Events[Name]): void;
}

export function createEvents<Events>(): EventSource<Events> {
  const listeners = new Map<keyof Events, Set<(payload: never) => void>>();
  return {
    on(event, listener) {
      const heard = listeners.get(event) ?? new Set();
      listeners.set(event, heard.add(listener));
      return () => void heard.delete(listener);
    },
    emit(event, payload) {
      // Iterates over a copy, so a listener that is added during the round waits for the next
      // event.
      for (const listener of [...(listeners.get(event) ?? [])]) listener(payload as never);
    },
  };
}
