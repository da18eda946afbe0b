import http from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import { variableOf } from '../server/settings.js';
import { controlPage } from './controlPage.js';
import intervalsIcu from './intervalsIcu.js';
import ipLocation from './ipLocation.js';
import mapTiles from './mapTiles.js';
import placeNames from './placeNames.js';
import rankingService from './rankingService.js';
import runalyze from './runalyze.js';
import strava from './strava.js';
import talvor from './talvor.js';
import watchMaker from './watchMaker.js';
import weather from './weather.js';

/** @typedef {import('./types.js').StandIn} StandIn */
/** @typedef {import('./types.js').Answer} Answer */
/** @typedef {import('./types.js').Fault} Fault */
/** @typedef {import('./types.js').LoggedRequest} LoggedRequest */

/** @type {StandIn[]} */
const ALL = [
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
];
const MOST_LOGGED = 500;
const MOST_LOGGED_BODY = 20_000;

/** @type {Record<Exclude<Fault, 'slow' | 'cut'>, Answer>} */
const FAULTY_ANSWERS = {
  down: { status: 503, text: 'Service Unavailable' },
  refuse: { status: 401, text: 'Unauthorized' },
  busy: { status: 429, text: 'Too Many Requests' },
  nonsense: { text: '<html>\u0000 this is not what was asked for' },
};

/**
 * Starts all stand-ins in one small server on this computer.
 * @param {{port?: number}} [options] without a port it takes a free one
 */
export async function startStandIns({ port = 0 } = {}) {
  const places = ALL.map((standIn) => new Place(standIn));
  const placeNamed = (/** @type {string | undefined} */ name) => {
    const place = places.find(({ standIn }) => standIn.name === name);
    if (!place) throw new Error(`There is no stand-in "${name}"`);
    return place;
  };

  const server = http.createServer({ maxHeaderSize: 128 * 1024 }, (request, response) => {
    answer(request).then(
      (result) => (result === 'cut' ? request.socket.destroy() : send(response, result)),
      (error) => send(response, { status: 500, text: String(error?.stack ?? error) }),
    );
  });

  /** @param {http.IncomingMessage} request @returns {Promise<Answer | 'cut'>} */
  async function answer(request) {
    const url = new URL(request.url ?? '/', address);
    const chunks = [];
    for await (const chunk of request) chunks.push(chunk);
    const { method = 'GET', headers } = request;
    const [, name = '', ...rest] = url.pathname.split('/');
    if (name === '') return { text: controlPage(places), type: 'text/html; charset=utf-8' };
    const body = Buffer.concat(chunks);
    if (name === 'control') return control(method, rest, body);
    if (!places.some(({ standIn }) => standIn.name === name)) return { status: 404, text: 'not found' };
    const path = `/${rest.join('/')}`;
    const own = { method, path, query: url.searchParams, headers, body, address: `${address}/${name}` };
    return placeNamed(name).answer(own);
  }

  /**
   * `GET /control` lists the stand-ins and `DELETE /control` begins anew; `POST /control/<name>` takes
   * `{fault, times, ms}` and `GET /control/<name>/log` gives the requests that came.
   * @param {string} method @param {string[]} path @param {Buffer} body @returns {Answer}
   */
  function control(method, [name, what], body) {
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
  const taken = /** @type {import('node:net').AddressInfo} */ (server.address()).port;
  const address = `http://127.0.0.1:${taken}`;
  return {
    address,
    /** Settings that point the app's server here. */
    environment: Object.assign({}, ...places.map((place) => place.environment(address))),
    /** The next `times` requests fare so; without a number all do, until `heal`. @param {string} name @param {Fault} fault @param {{times?: number, ms?: number}} [options] */
    fail: (name, fault, options) => placeNamed(name).fail(fault, options),
    heal: (/** @type {string} */ name) => placeNamed(name).fail(null),
    /** The requests that came, oldest first. @param {string} name @returns {readonly LoggedRequest[]} */
    log: (name) => placeNamed(name).log,
    reset: () => places.forEach((place) => void place.reset()),
    close: () =>
      new Promise((done) => {
        server.close(done);
        server.closeAllConnections();
      }),
  };
}

/** One stand-in at work: what it keeps, what was asked of it, and what it is told to do wrong. */
class Place {
  /** @type {LoggedRequest[]} */
  log = [];
  /** @type {{kind: Fault, left: number | null, ms: number} | null} */
  fault = null;

  /** @param {StandIn} standIn */
  constructor(standIn) {
    this.standIn = standIn;
    this.state = standIn.begin();
  }

  reset() {
    this.log = [];
    this.fault = null;
    this.state = this.standIn.begin();
  }

  /** @param {Fault | null | undefined} kind @param {{times?: number, ms?: number}} [options] */
  fail(kind, { times, ms = 5000 } = {}) {
    this.fault = kind ? { kind, left: times ?? null, ms } : null;
  }

  /** @param {string} address */
  environment(address) {
    const { name, services, environment } = this.standIn;
    const addresses = Object.entries(services).map(([service, path]) => [
      variableOf(service),
      `${address}/${name}${path}`,
    ]);
    return { ...Object.fromEntries(addresses), ...environment };
  }

  /** @param {import('./types.js').StandInRequest} request @returns {Promise<Answer | 'cut'>} */
  async answer(request) {
    const { method, path, query, headers, body } = request;
    const text = body.subarray(0, MOST_LOGGED_BODY).toString('utf8');
    this.log.push({ at: Date.now(), method, path, query: query.toString(), headers, body: text });
    if (this.log.length > MOST_LOGGED) this.log.shift();
    // A page asks first whether it may; that is no request of the app.
    if (method === 'OPTIONS') return { status: 204 };

    const { fault } = this;
    if (fault && fault.left !== null && --fault.left <= 0) this.fault = null;
    if (fault?.kind === 'cut') return 'cut';
    if (fault?.kind === 'slow') await sleep(fault.ms);
    else if (fault) return FAULTY_ANSWERS[fault.kind];
    return this.standIn.handle(request, this.state);
  }
}

/** @param {http.ServerResponse} response @param {Answer} answer */
function send(response, { status = 200, headers, json, text, bytes, type }) {
  const body = bytes ?? text ?? (json === undefined ? '' : JSON.stringify(json));
  const ownType = json === undefined ? 'text/plain; charset=utf-8' : 'application/json; charset=utf-8';
  response
    .writeHead(status, {
      'Content-Type': type ?? ownType,
      'Access-Control-Allow-Origin': '*',
      'Access-Control-Allow-Headers': '*',
      'Access-Control-Allow-Methods': '*',
      ...headers,
    })
    .end(body);
}
