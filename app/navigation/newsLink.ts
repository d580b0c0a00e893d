/**
 * Returns the address of company news if it leads to the web. Returns undefined for all other addresses, which could
 * run a script or start an app.
 */
export function toNewsLink(address: unknown): string | undefined {
  if (typeof address !== 'string' || !URL.canParse(address)) return undefined;
  const { protocol, href } = new URL(address);
  return protocol === 'https:' || protocol === 'http:' ? href : undefined;
}
