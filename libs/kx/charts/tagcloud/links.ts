/** Only pages of the web and of the app itself. Data from outside could else run a script, or open another app. */
export function isLink(url: string | undefined): url is string {
  if (!url) return false;
  const address = URL.canParse(url, document.baseURI) ? new URL(url, document.baseURI) : undefined;
  // On a phone the app's own pages have a scheme of their own.
  return !!address && ['http:', 'https:', location.protocol].includes(address.protocol);
}

/** In a window of its own, which learns nothing of this one. */
export function followLink(url: string): void {
  if (isLink(url)) window.open(url, '_blank', 'noopener,noreferrer');
}
