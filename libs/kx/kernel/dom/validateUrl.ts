const unsafeSchemes: ReadonlySet<string> = new Set(['javascript:', 'vbscript:', 'data:']);

/** Throws for an address that may not become a link: one that is malformed, or would run a script. */
export function validateURL(address: string): void {
  const { protocol } = new URL(address, document.baseURI);
  if (unsafeSchemes.has(protocol)) throw new Error(`${protocol} is not a valid URL protocol`);
}
