import { formatUrl } from './authenticationManager.ts';

function addressOf(host: string): URL | undefined {
  const address = formatUrl(host, '/');
  return URL.canParse(address) ? new URL(address) : undefined;
}

/** The server behind a text as users give it, without scheme and path. The port counts where the text has none. */
export function nameAndPortOf(host: string, port: string): string {
  const address = addressOf(host);
  return address ? `${address.hostname}:${address.port || port}` : host;
}

/** Whether two texts name one and the same server, however each of them is written. */
export function isSameServer(one: string, other: string): boolean {
  const address = addressOf(one);
  return address !== undefined && address.origin === addressOf(other)?.origin;
}

/** Below many countries, names are registered under these rather than under the country itself. */
const sharedDomains = /^(ac|co|com|edu|gob|gouv|gov|govt|gv|ltd|me|mil|ne|net|nom|or|org|plc)$/;

/**
 * The end of a server's name that somebody had to register: who it really belongs to. What stands before that is its
 * owner's choice, and can read like any other company's address.
 */
export function registrableNameOf(host: string): string {
  const address = addressOf(host);
  if (!address) return host;
  const labels = address.hostname.split('.');
  // Numbers and plain names are nobody's.
  if (labels.length < 3 || /^\d+$/.test(labels.at(-1) ?? '')) return address.host;
  const [domain = '', country = ''] = labels.slice(-2);
  return labels.slice(country.length === 2 && sharedDomains.test(domain) ? -3 : -2).join('.');
}
