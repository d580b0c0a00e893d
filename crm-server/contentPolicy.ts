/**
 * Content policy for the app's pages and workers. Scripts also need this header, since a worker follows the policy of
 * its own file, not that of its page.
 */
export const contentPolicy = [
  "default-src 'none'",
  "script-src 'self' 'wasm-unsafe-eval'",
  "worker-src 'self'",
  "style-src 'self'",
  "img-src 'self' data: blob:",
  "font-src 'self'",
  "media-src 'self' blob:",
  "connect-src 'self'",
  "manifest-src 'self'",
  "base-uri 'none'",
  "form-action 'none'",
  "frame-ancestors 'none'",
].join('; ');

/**
 * Folder of the engine that reads text from photos. Some photos come from strangers, so its worker gets no network
 * access.
 */
const ocrFolder = '/ocr/';
export const ocrPolicy = "default-src 'none'; script-src 'self' 'wasm-unsafe-eval'; frame-ancestors 'none'";

/** Returns the content policy for the app's file at this path. */
export const contentPolicyOf = (path: string): string => (path.startsWith(ocrFolder) ? ocrPolicy : contentPolicy);

/** Headers of every file of the app, in addition to its content policy. */
export const siteHeaders = {
  'x-content-type-options': 'nosniff',
  // With "no-referrer", browsers would send "Origin: null" with the app's own requests.
  'referrer-policy': 'same-origin',
} as const;

/**
 * Headers of every response that isn't a file of the app. If it's opened as a page, it can neither run nor load
 * anything.
 */
export const dataHeaders = {
  'content-security-policy': "default-src 'none'; frame-ancestors 'none'; sandbox",
  'x-content-type-options': 'nosniff',
  'referrer-policy': 'no-referrer',
} as const;
