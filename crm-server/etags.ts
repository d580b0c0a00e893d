import { createHash } from 'node:crypto';
import type { JsonObject } from './route.ts';

/** Changes whenever the record does, and stays the same over a restart of the server. */
export function changeIndicatorOf(record: JsonObject): string {
  return createHash('sha1').update(JSON.stringify(record)).digest('hex');
}

/** Whether an If-Match or If-None-Match header names this ETag. */
export function namesTag(header: string, etag: string): boolean {
  return header.split(',').some((tag) => tag.trim() === '*' || tag.trim() === etag);
}
