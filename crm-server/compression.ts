import type { IncomingHttpHeaders } from 'node:http';

/** Content types that are worth compressing. Pictures, fonts and sounds are already compressed. */
const compressibleTypes = /^(text\/|image\/svg|application\/(json|manifest\+json|wasm)\b)/;

/** Minimum size in bytes. Anything smaller fits into one packet anyway. */
const minSize = 1024;

/** Whether to compress content. On a poor connection, the app spends most of its time waiting for content. */
export const shouldCompress = (headers: IncomingHttpHeaders, type: string, size: number): boolean =>
  size >= minSize && compressibleTypes.test(type) && /\bgzip\b/.test(String(headers['accept-encoding']));

/** Headers of compressed responses. `vary` tells caches that the response depends on what the client accepts. */
export const compressedHeaders = { 'content-encoding': 'gzip', vary: 'accept-encoding' } as const;
