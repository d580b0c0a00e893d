import type { IncomingHttpHeaders } from 'node:http';

/** What gets much smaller. Pictures, fonts and sounds are packed as they are. */
const packable = /^(text\/|image\/svg|application\/(json|manifest\+json|wasm)\b)/;

/** Bytes. What is shorter takes one packet either way. */
const least = 1024;

/** Whether content is to travel packed. On a poor line, waiting for it is most of what the app does. */
export const shouldCompress = (headers: IncomingHttpHeaders, type: string, size: number): boolean =>
  size >= least && packable.test(type) && /\bgzip\b/.test(String(headers['accept-encoding']));

/** An answer differs by what its caller can unpack, which caches have to know. */
export const packedHeaders = { 'content-encoding': 'gzip', vary: 'accept-encoding' } as const;
