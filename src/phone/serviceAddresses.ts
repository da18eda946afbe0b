import publicAddresses from './serviceAddresses.json';

/** Outside services by name. `serviceAddresses.json` holds their public addresses, the server may name others. */
export type ServiceName = keyof typeof publicAddresses;
/** Those of the map providers. */
export type TileService = Extract<ServiceName, `tiles${string}`>;

/** What the serving side put into the page: other addresses, and which build secrets it holds. */
export interface ServedSettings {
  addresses?: Partial<Record<ServiceName, string>>;
  /** Stand-ins answer at those addresses, on the terms of the public services. */
  areStandIns?: boolean;
  secrets?: string[];
  strava?: { clientId: string };
  languageModel?: string;
}

let served: ServedSettings = {};

export function applyServedSettings(settings: ServedSettings): void {
  served = settings;
}

/** Without a trailing "/"; "" when this installation doesn't know the service. */
export function serviceAddress(name: ServiceName): string {
  return served.addresses?.[name] ?? publicAddresses[name];
}

/** Whoever serves the app has named a service of their own choice, on terms of their own. */
export const isOwnService = (name: ServiceName): boolean =>
  !served.areStandIns && serviceAddress(name) !== publicAddresses[name];

const tileServices = (Object.keys(publicAddresses) as ServiceName[]).filter((name) =>
  name.startsWith('tiles'),
);

/** Whether the address is one of a map provider. */
export const isTileAddress = (address: string): boolean =>
  tileServices.some((name) => address.startsWith(`${serviceAddress(name)}/`));

/** Whether the server can add the named secret of the build to a request. */
export const serverHoldsSecret = (name: string): boolean => served.secrets?.includes(name) ?? false;

/** Open services want to know who asks, and where whoever runs this app can be reached. */
export function agentWithContact(name: string): string {
  // A header takes no other letters.
  const contact = serviceAddress('contact').replace(/[^ -~]+/g, encodeURIComponent);
  return contact ? `${name} (${contact})` : name;
}

/** Models go out of service after about a year: then whoever serves the app names a newer one. */
export const languageModel = (): string => served.languageModel ?? 'claude-sonnet-5';

/** The public id of this app at the service; "" when this installation has none. */
export const stravaClientId = (): string => served.strava?.clientId ?? '';
