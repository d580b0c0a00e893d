import { createHash } from 'node:crypto';
import type { JsonObject } from './route.ts';

/**
 * Attributes that the server updates by itself. They must not cause conflicts: users would be told that a colleague has
 * changed the record.
 */
const serverAttributes: readonly string[] = [
  'LastContactDate',
  'NumberOfOpenOpportunities',
  'SumOfOpenOpportunitiesRevenue',
];
const omitServerAttributes = (name: string, value: unknown) => (serverAttributes.includes(name) ? undefined : value);

/** Returns a text that changes whenever users change the record, but not when the server restarts. */
export function changeIndicatorOf(record: JsonObject): string {
  return createHash('sha1').update(JSON.stringify(record, omitServerAttributes)).digest('hex');
}

/** Whether an If-Match or If-None-Match header contains this ETag. */
export function includesTag(header: string, etag: string): boolean {
  return header.split(',').some((tag) => tag.trim() === '*' || tag.trim() === etag);
}
