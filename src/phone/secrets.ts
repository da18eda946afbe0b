import { phone } from './phone.ts';

export interface Credential {
  username: string;
  password: string;
}

/** Credentials by service ID, encrypted where they are stored. Each call rejects if the store fails. */
export interface Secrets {
  get(service: string): Promise<Credential | null>;
  set(service: string, username: string, password: string): Promise<void>;
  remove(service: string): Promise<void>;
}

/** For tests, and for pages that may not store anything. */
export function secretsInMemory(): Secrets {
  const credentials = new Map<string, Credential>();
  return {
    get: async (service) => credentials.get(service) ?? null,
    set: async (service, username, password) => void credentials.set(service, { username, password }),
    remove: async (service) => void credentials.delete(service),
  };
}

/** A key or token; "" if there is none or it can't be read. */
export const readSecret = (service: string): Promise<string> =>
  phone()
    .secrets.get(service)
    .then(
      (entry) => entry?.password.trim() ?? '',
      () => '',
    );

/** An empty secret removes the stored one. */
export const keepSecret = (service: string, username: string, secret: string): Promise<void> =>
  secret ? phone().secrets.set(service, username, secret) : phone().secrets.remove(service);
