export interface Credential {
  username: string;
  password: string;
}

/** Credentials by service id, encrypted where they lie. Each call rejects when the store fails. */
export interface Secrets {
  get(service: string): Promise<Credential | null>;
  set(service: string, username: string, password: string): Promise<void>;
  remove(service: string): Promise<void>;
}
