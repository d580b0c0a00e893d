/** The slashes are required, because browsers treat "https:settings" as a path on the page's own site. */
const linkStart = /^(https?:\/\/|mailto:|tel:)/i;

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

/**
 * Returns an address from a message if it's safe for a link. Undefined if it would run a script or lead to the page
 * itself.
 */
export function linkAddress(value: unknown): string | undefined {
  const text = textOf(value);
  const address = /^www\./i.test(text) ? `https://${text}` : text;
  return linkStart.test(address) && URL.canParse(address) ? address : undefined;
}

/**
 * Returns the address of an image or recording to show in a message. Undefined if the page's content security policy
 * would block it. `hosts` lists the allowed hosts in addition to the page's own. If undefined, all are allowed.
 */
export function contentAddress(value: unknown, hosts?: readonly string[]): string | undefined {
  const text = textOf(value);
  return /^data:image\//i.test(text) ? text : frameAddress(text, hosts && [...hosts, location.host]);
}

/**
 * Like `contentAddress`, but for a page to show in a frame. The page's own host must be listed too, because few
 * policies allow framing it.
 */
export function frameAddress(value: unknown, hosts?: readonly string[]): string | undefined {
  const address = linkAddress(value);
  if (!address) return undefined;
  const { host, protocol } = new URL(address);
  return protocol.startsWith('http') && (!hosts || hosts.includes(host)) ? address : undefined;
}

export const skipHTTPS = (address: string): string => address.replace(/^https?:\/\//i, '');
