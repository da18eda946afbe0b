/** What a test makes fail in a service: every call, every call with a given error, or chosen calls. */
export type Fault = boolean | Error | ((operation: string, subject: string) => boolean | Error);

export interface Faulty {
  fail: Fault;
}

export function meetFault({ fail }: Faulty, operation: string, subject = ''): void {
  const fails = typeof fail === 'function' ? fail(operation, subject) : fail;
  if (fails) throw fails instanceof Error ? fails : new Error(`The phone failed: ${operation} ${subject}`);
}

/** Wraps a service so that its calls reject while a fault is set. */
export function faulty<Service extends object>(service: Service): Service & Faulty {
  const entries = Object.entries(service).map(([name, value]) => [
    name,
    typeof value === 'function'
      ? async (...args: unknown[]) => {
          meetFault(result, name, String(args[0] ?? ''));
          return value(...args);
        }
      : value,
  ]);
  const result: Service & Faulty = { ...Object.fromEntries(entries), fail: false };
  return result;
}
