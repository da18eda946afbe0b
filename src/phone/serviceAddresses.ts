import publicAddresses from './serviceAddresses.json';

/** Outside services by name. Their public addresses are in `serviceAddresses.json`; the server may set others. */
export type ServiceName = keyof typeof publicAddresses;
/** The services of map providers. */
export type TileService = Extract<ServiceName, `tiles${string}`>;

/** What the server has put into the page: other addresses, and which secrets of the build it has. */
export interface ServedSettings {
  addresses?: Partial<Record<ServiceName, string>>;
  /** Whether stand-ins answer at those addresses. The public services' terms then apply to them too. */
  areStandIns?: boolean;
  secrets?: string[];
  strava?: { clientId: string };
  languageModel?: string;
}

let served: ServedSettings = {};

export function applyServedSettings(settings: ServedSettings): void {
  served = settings;
}

/** Without a trailing "/"; "" if this installation doesn't have the service. */
export function serviceAddress(name: ServiceName): string {
  return served.addresses?.[name] ?? publicAddresses[name];
}

/** Whether the server's owner has chosen a service of their own, with its own terms. */
export const isOwnService = (name: ServiceName): boolean =>
  !served.areStandIns && serviceAddress(name) !== publicAddresses[name];

const tileServices = (Object.keys(publicAddresses) as ServiceName[]).filter((name) =>
  name.startsWith('tiles'),
);

/** Whether the address belongs to a map provider. */
export const isTileAddress = (address: string): boolean =>
  tileServices.some((name) => address.startsWith(`${serviceAddress(name)}/`));

/** Whether the server can add this secret of the build to a request. */
export const serverHoldsSecret = (name: string): boolean => served.secrets?.includes(name) ?? false;

/** Adds a contact address to the app's name: open services want to know who asks and how to reach them. */
export function agentWithContact(name: string): string {
  // A header can't contain any other characters.
  const contact = serviceAddress('contact').replace(/[^ -~]+/g, encodeURIComponent);
  return contact ? `${name} (${contact})` : name;
}

/** Models are retired after about a year. The server's owner then names a newer one. */
export const languageModel = (): string => served.languageModel ?? 'claude-sonnet-5';

/** The app's public ID at Strava; "" if this installation has none. */
export const stravaClientId = (): string => served.strava?.clientId ?? '';
