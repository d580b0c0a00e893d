/** Without the slashes, browsers take "https:settings" for a place on the page's own site. */
const linkStart = /^(https?:\/\/|mailto:|tel:)/i;

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

/**
 * Returns an address from a message as one that a link may have. Undefined when it would run a script, or lead into the
 * page itself.
 */
export function linkAddress(value: unknown): string | undefined {
  const text = textOf(value);
  const address = /^www\./i.test(text) ? `https://${text}` : text;
  return linkStart.test(address) && URL.canParse(address) ? address : undefined;
}

/**
 * Returns the address of a picture or a recording that is to be shown inside a message. Undefined when the content policy
 * of the page would block it. `hosts` are those that the policy allows beside the page's own, undefined stands for all.
 */
export function contentAddress(value: unknown, hosts?: readonly string[]): string | undefined {
  const text = textOf(value);
  return /^data:image\//i.test(text) ? text : frameAddress(text, hosts && [...hosts, location.host]);
}

/** The same for a page that is to be shown in a frame. Policies rarely let a page frame its own host. */
export function frameAddress(value: unknown, hosts?: readonly string[]): string | undefined {
  const address = linkAddress(value);
  if (!address) return undefined;
  const { host, protocol } = new URL(address);
  return protocol.startsWith('http') && (!hosts || hosts.includes(host)) ? address : undefined;
}

export const skipHTTPS = (address: string): string => address.replace(/^https?:\/\//i, '');
