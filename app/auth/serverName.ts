import { formatUrl } from './authenticationManager.ts';

function addressOf(host: string): URL | undefined {
  const address = formatUrl(host, '/');
  return URL.canParse(address) ? new URL(address) : undefined;
}

/**
 * Returns the server name and port of an address that a user has entered. `port` is the default if the address has
 * none.
 */
export function nameAndPortOf(host: string, port: string): string {
  const address = addressOf(host);
  return address ? `${address.hostname}:${address.port || port}` : host;
}

/** Whether two addresses refer to the same server, however they are written. */
export function isSameServer(one: string, other: string): boolean {
  const address = addressOf(one);
  return address !== undefined && address.origin === addressOf(other)?.origin;
}

/** Second-level domains that many countries use for registrations, such as "co" in "company.co.uk". */
const sharedDomains = /^(ac|co|com|edu|gob|gouv|gov|govt|gv|ltd|me|mil|ne|net|nom|or|org|plc)$/;

/**
 * Returns the part of a server's name that had to be registered, which shows who owns the server. The owner can choose
 * everything before it freely, and so imitate another company's address.
 */
export function registrableNameOf(host: string): string {
  const address = addressOf(host);
  if (!address) return host;
  const labels = address.hostname.split('.');
  // Short names and IP addresses have no registered part.
  if (labels.length < 3 || /^\d+$/.test(labels.at(-1) ?? '')) return address.host;
  const [domain = '', country = ''] = labels.slice(-2);
  return labels.slice(country.length === 2 && sharedDomains.test(domain) ? -3 : -2).join('.');
}
