/**
 * Accepts only web pages and pages of the application. Links in external data could otherwise run a script or open
 * another app.
 */
export function isLink(url: string | undefined): url is string {
  if (!url) return false;
  const address = URL.canParse(url, document.baseURI) ? new URL(url, document.baseURI) : undefined;
  // On a phone, the application's own pages have a special URL scheme.
  return !!address && ['http:', 'https:', location.protocol].includes(address.protocol);
}

/** Opens the page in a new window that can't access this one. */
export function followLink(url: string): void {
  if (isLink(url)) window.open(url, '_blank', 'noopener,noreferrer');
}
