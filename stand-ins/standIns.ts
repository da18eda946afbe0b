import http from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { variableOf } from '../server/settings.js';
import compilerSite from './compilerSite.ts';
import { controlPage } from './controlPage.ts';
import foodDataCentral from './foodDataCentral.ts';
import glimraStore from './glimraStore.ts';
import intervalsIcu from './intervals/intervalsIcu.ts';
import ipLocation from './ipLocation.ts';
import languageModel from './languageModel.ts';
import mapTiles from './mapTiles.ts';
import openFoodFacts from './openFoodFacts.ts';
import placeNames from './placeNames.ts';
import rankingService from './rankingService.ts';
import { notFound } from './requests.ts';
import runalyze from './runalyze.ts';
import strava from './strava.ts';
import talvor from './talvor.ts';
import type { Answer, Fault, LoggedRequest, StandIn, StandInRequest } from './types.ts';
import watchMaker from './watchMaker.ts';
import weather from './weather.ts';

const ALL: StandIn[] = [
  mapTiles,
  weather,
  placeNames,
  ipLocation,
  watchMaker,
  intervalsIcu,
  strava,
  talvor,
  runalyze,
  rankingService,
  compilerSite,
  languageModel,
  openFoodFacts,
  foodDataCentral,
  glimraStore,
];
const MOST_LOGGED = 500;
const MOST_LOGGED_BODY = 20_000;

const FAULTY_ANSWERS: Record<Exclude<Fault, 'slow' | 'cut'>, Answer> = {
  down: { status: 503, text: '<html><h1>Service Unavailable</h1></html>', type: 'text/html' },
  refuse: { status: 401, text: 'Unauthorized' },
  busy: { status: 429, text: 'Too Many Requests' },
  nonsense: { text: '<html>\u0000 this is not what was asked for' },
};

/** Starts all stand-ins in one small server on this computer, on any free port if none is given. */
export async function startStandIns({ port = 0 }: { port?: number } = {}) {
  const places = ALL.map((standIn) => new Place(standIn));
  const placeNamed = (name: string | undefined) => {
    const place = places.find(({ standIn }) => standIn.name === name);
    if (!place) throw new Error(`There is no stand-in "${name}"`);
    return place;
  };

  // On a busy computer, a client may notice too late that an idle connection was closed.
  const options = { maxHeaderSize: 128 * 1024, keepAliveTimeout: 300_000 };
  const server = http.createServer(options, (request, response) => {
    const { origin, host } = request.headers;
    if (!isOfThisComputer(host) || (origin && !isOfThisComputer(origin))) {
      response.writeHead(403).end('only for pages of this computer\n');
      return;
    }
    answer(request).then(
      (result) => (result === 'cut' ? request.socket.destroy() : send(response, result, origin)),
      (error) => send(response, { status: 500, text: String(error?.stack ?? error) }, origin),
    );
  });

  async function answer(request: http.IncomingMessage): Promise<Answer | 'cut'> {
    const url = new URL(request.url ?? '/', address);
    const chunks = [];
    for await (const chunk of request) chunks.push(chunk);
    const { method = 'GET', headers } = request;
    const [, name = '', ...rest] = url.pathname.split('/');
    if (name === '') return { text: controlPage(places), type: 'text/html; charset=utf-8' };
    const body = Buffer.concat(chunks);
    if (name === 'control') return control(method, rest, body);
    if (!places.some(({ standIn }) => standIn.name === name)) return notFound();
    const path = `/${rest.join('/')}`;
    const own = { method, path, query: url.searchParams, headers, body, address: `${address}/${name}` };
    return placeNamed(name).answer(own);
  }

  /**
   * `GET /control` lists the stand-ins, and `DELETE /control` resets them. `POST /control/<name>` takes `{fault,
   * times, ms}`, and `GET /control/<name>/log` returns the requests so far.
   */
  function control(method: string, [name, what]: string[], body: Buffer): Answer {
    if (!name) {
      if (method === 'DELETE') for (const place of places) place.reset();
      return {
        json: places.map(({ standIn, fault, log }) => ({ name: standIn.name, fault, requests: log.length })),
      };
    }
    const place = placeNamed(name);
    if (method === 'POST') {
      const { fault, times, ms } = JSON.parse(body.toString('utf8') || '{}');
      place.fail(fault, { times, ms });
    }
    return { json: what === 'log' ? place.log : { fault: place.fault } };
  }

  await new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', () => resolve(undefined));
  });
  const taken = (server.address() as AddressInfo).port;
  const address = `http://127.0.0.1:${taken}`;
  return {
    address,
    /** Settings that make the app's server use the stand-ins. */
    environment: Object.assign({ STAND_INS: 'yes' }, ...places.map((place) => place.environment(address))),
    /** Makes the next `times` requests fail in this way, or without a number, all of them until `heal`. */
    fail: (name: string, fault: Fault, options?: { times?: number; ms?: number }) =>
      placeNamed(name).fail(fault, options),
    heal: (name: string) => placeNamed(name).fail(null),
    /** Everything that a stand-in stores, for tests that remove some of it. */
    stateOf: (name: string) => placeNamed(name).state,
    /** All requests so far, oldest first. */
    log: (name: string): readonly LoggedRequest[] => placeNamed(name).log,
    reset: () => places.forEach((place) => void place.reset()),
    close: () =>
      new Promise((done) => {
        server.close(done);
        server.closeAllConnections();
      }),
  };
}

/** A running stand-in: its data, its log, and the fault that was requested for it. */
class Place {
  log: LoggedRequest[] = [];
  fault: { kind: Fault; left: number | null; ms: number } | null = null;

  readonly standIn: StandIn;
  state: unknown;

  constructor(standIn: StandIn) {
    this.standIn = standIn;
    this.state = standIn.begin();
  }

  reset() {
    this.log = [];
    this.fault = null;
    this.state = this.standIn.begin();
  }

  fail(kind: Fault | null | undefined, { times, ms = 5000 }: { times?: number; ms?: number } = {}) {
    this.fault = kind ? { kind, left: times ?? null, ms } : null;
  }

  environment(address: string) {
    const { name, services, environment } = this.standIn;
    const addresses = Object.entries(services).map(([service, path]) => [
      variableOf(service),
      `${address}/${name}${path}`,
    ]);
    return { ...Object.fromEntries(addresses), ...environment };
  }

  async answer(request: StandInRequest): Promise<Answer | 'cut'> {
    const { method, path, query, headers, body } = request;
    const text = body.subarray(0, MOST_LOGGED_BODY).toString('utf8');
    this.log.push({ at: Date.now(), method, path, query: query.toString(), headers, body: text });
    if (this.log.length > MOST_LOGGED) this.log.shift();
    // The browser's preflight request doesn't count as one of the app.
    if (method === 'OPTIONS') return { status: 204 };

    const { fault } = this;
    if (fault && fault.left !== null && --fault.left <= 0) this.fault = null;
    if (fault?.kind === 'cut') return 'cut';
    if (fault?.kind === 'slow') await sleep(fault.ms);
    else if (fault) return FAULTY_ANSWERS[fault.kind];
    return this.standIn.handle(request, this.state);
  }
}

/** Other websites open in the same browser mustn't read what the app sends here. */
const isOfThisComputer = (place = '') => /^(https?:\/\/)?(localhost|127\.0\.0\.1)(:\d+)?$/.test(place);

function send(
  response: http.ServerResponse,
  { status = 200, headers, json, text, bytes, type }: Answer,
  origin = '',
) {
  const body = bytes ?? text ?? (json === undefined ? '' : JSON.stringify(json));
  const ownType = json === undefined ? 'text/plain; charset=utf-8' : 'application/json; charset=utf-8';
  response
    .writeHead(status, {
      'Content-Type': type ?? ownType,
      ...(origin && { 'Access-Control-Allow-Origin': origin }),
      // Otherwise the browser could reuse an answer that it cached without a permission, for a page that needs one.
      Vary: 'Origin',
      'Access-Control-Allow-Headers': '*',
      'Access-Control-Allow-Methods': '*',
      ...headers,
    })
    .end(body);
}
