import type { IncomingHttpHeaders } from 'node:http';
import type { ServiceName } from '../src/phone/serviceAddresses.ts';

/** A local stand-in of an outside service. It keeps what it is given and refuses what the service would refuse. */
export interface StandIn<State = unknown> {
  /** Also its folder in the address. */
  name: string;
  /** What it stands for, and which key it takes. */
  about: string;
  /** What it answers for, each with the path that stands for the service's own root. */
  services: Partial<Record<ServiceName, string>>;
  /** Settings of the app's server that belong to it. */
  environment?: Record<string, string>;
  begin(): State;
  handle(request: StandInRequest, state: State): Answer | Promise<Answer>;
}

export interface StandInRequest {
  method: string;
  /** Below the stand-in's own folder. */
  path: string;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  body: Buffer;
  /** The stand-in's own, without a trailing "/". */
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
 * What a stand-in does in place of its work: "down" answers 503, "refuse" 401, "busy" 429, "nonsense" something
 * unreadable, "cut" breaks off the connection, "slow" waits first.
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
