/**
 * What the app's pages and workers may load and run. It goes with scripts too: a worker obeys the header of its own
 * file, not that of its page.
 */
export const contentPolicy = [
  "default-src 'none'",
  "script-src 'self' 'wasm-unsafe-eval'",
  "worker-src 'self'",
  "style-src 'self'",
  "img-src 'self' data: blob:",
  "font-src 'self'",
  "media-src 'self'",
  "connect-src 'self'",
  "manifest-src 'self'",
  "base-uri 'none'",
  "form-action 'none'",
  "frame-ancestors 'none'",
].join('; ');

/** What is sent with every file of the app. */
export const siteHeaders = {
  'content-security-policy': contentPolicy,
  'x-content-type-options': 'nosniff',
  // "no-referrer" would make browsers send "Origin: null" with the app's own calls.
  'referrer-policy': 'same-origin',
} as const;

/** What is sent with everything that is no file of the app: opened as a page, it can neither run nor load anything. */
export const dataHeaders = {
  'content-security-policy': "default-src 'none'; frame-ancestors 'none'; sandbox",
  'x-content-type-options': 'nosniff',
  'referrer-policy': 'no-referrer',
} as const;
