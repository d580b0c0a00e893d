import type { IncomingHttpHeaders } from 'node:http';

/** Content types that are worth compressing. Pictures, fonts and sounds are already compressed. */
const packable = /^(text\/|image\/svg|application\/(json|manifest\+json|wasm)\b)/;

/** Minimum size in bytes. Anything smaller fits into one packet anyway. */
const least = 1024;

/** Whether to compress content. On a poor connection, the app spends most of its time waiting for content. */
export const shouldCompress = (headers: IncomingHttpHeaders, type: string, size: number): boolean =>
  size >= least && packable.test(type) && /\bgzip\b/.test(String(headers['accept-encoding']));

/** Headers of compressed responses. `vary` tells caches that the response depends on what the client accepts. */
export const packedHeaders = { 'content-encoding': 'gzip', vary: 'accept-encoding' } as const;
