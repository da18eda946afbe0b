import type { IncomingHttpHeaders } from 'node:http';
import type { ServiceName } from '../src/phone/serviceAddresses.ts';

/** A local stand-in for an outside service. It stores what it is sent, and refuses what the service would refuse. */
export interface StandIn<State = unknown> {
  /** Also its folder in the address. */
  name: string;
  /** What it replaces, and which keys it accepts. */
  about: string;
  /** The services that it replaces, each with the path that serves as the service's own root. */
  services: Partial<Record<ServiceName, string>>;
  /** Settings for the app's server that belong to it. */
  environment?: Record<string, string>;
  begin(): State;
  handle(request: StandInRequest, state: State): Answer | Promise<Answer>;
}

export interface StandInRequest {
  method: string;
  /** The path inside the stand-in's own folder. */
  path: string;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  body: Buffer;
  /** The address of the stand-in itself, without a trailing "/". */
  address: string;
}

export interface Answer {
  status?: number;
  headers?: Record<string, string>;
  json?: unknown;
  text?: string;
  bytes?: Uint8Array;
  type?: string;
}

/**
 * What a stand-in does instead of its work: "down" answers 503, "refuse" 401, "busy" 429, "nonsense" sends something
 * unreadable, "cut" drops the connection, and "slow" waits first.
 */
export type Fault = 'down' | 'refuse' | 'busy' | 'nonsense' | 'cut' | 'slow';

export interface LoggedRequest {
  at: number;
  method: string;
  path: string;
  query: string;
  headers: IncomingHttpHeaders;
  body: string;
}
