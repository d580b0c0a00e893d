const linkSchemes: ReadonlySet<string> = new Set(['http:', 'https:', 'mailto:', 'tel:']);

/** Throws for an address that may not become a link: one that is malformed, runs a script, or opens another app. */
export function validateURL(address: string): void {
  const { protocol } = new URL(address, document.baseURI);
  // On a phone, the app's own pages have a scheme of their own.
  if (!linkSchemes.has(protocol) && protocol !== location.protocol) {
    throw new Error(`${protocol} is not a valid URL protocol`);
  }
}
