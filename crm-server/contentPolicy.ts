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
  "media-src 'self' blob:",
  "connect-src 'self'",
  "manifest-src 'self'",
  "base-uri 'none'",
  "form-action 'none'",
  "frame-ancestors 'none'",
].join('; ');

/** Below it stands the engine that reads text from photos, some of which come from strangers: its worker gets no line out. */
const ocrFolder = '/ocr/';
export const ocrPolicy = "default-src 'none'; script-src 'self' 'wasm-unsafe-eval'; frame-ancestors 'none'";

/** What the app's file at this path may load and run. */
export const contentPolicyOf = (path: string): string => (path.startsWith(ocrFolder) ? ocrPolicy : contentPolicy);

/** What is sent with every file of the app, beside its content policy. */
export const siteHeaders = {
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
