/**
 * A local stand-in of an outside service. It keeps what it is given and refuses what the service would refuse.
 * @template [State=any]
 * @typedef {object} StandIn
 * @property {string} name also its folder in the address
 * @property {string} about what it stands for, and which key it takes
 * @property {Partial<Record<import('../server/settings.js').ServiceName, string>>} services what it answers for,
 *   each with the path that stands for the service's own root
 * @property {Record<string, string>} [environment] settings of the app's server that belong to it
 * @property {() => State} begin
 * @property {(request: StandInRequest, state: State) => Answer | Promise<Answer>} handle
 */

/**
 * @typedef {object} StandInRequest
 * @property {string} method
 * @property {string} path below the stand-in's own folder
 * @property {URLSearchParams} query
 * @property {import('node:http').IncomingHttpHeaders} headers
 * @property {Buffer} body
 * @property {string} address the stand-in's own, without a trailing "/"
 */

/**
 * @typedef {object} Answer
 * @property {number} [status]
 * @property {Record<string, string>} [headers]
 * @property {unknown} [json]
 * @property {string} [text]
 * @property {Uint8Array} [bytes]
 * @property {string} [type]
 */

/**
 * What a stand-in does in place of its work: "down" answers 503, "refuse" 401, "busy" 429, "nonsense" something
 * unreadable, "cut" breaks off the connection, "slow" waits first.
 * @typedef {'down' | 'refuse' | 'busy' | 'nonsense' | 'cut' | 'slow'} Fault
 */

/**
 * @typedef {object} LoggedRequest
 * @property {number} at
 * @property {string} method
 * @property {string} path
 * @property {string} query
 * @property {import('node:http').IncomingHttpHeaders} headers
 * @property {string} body
 */

export {};
