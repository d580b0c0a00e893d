const linkSchemes: ReadonlySet<string> = new Set(['http:', 'https:', 'mailto:', 'tel:']);

/** Throws if a URL must not be used as a link because it is malformed, runs a script, or opens another app. */
export function validateURL(address: string): void {
  const { protocol } = new URL(address, document.baseURI);
  // In the phone app, the application's own pages have a custom scheme.
  if (!linkSchemes.has(protocol) && protocol !== location.protocol) {
    throw new Error(`${protocol} is not a valid URL protocol`);
  }
}
