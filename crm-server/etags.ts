import { createHash } from 'node:crypto';
import type { JsonObject } from './route.ts';

/** What the server notes on a record by itself. No edit is refused for it: users would read of a colleague's change. */
const notedFacts: readonly string[] = ['LastContactDate', 'NumberOfOpenOpportunities', 'SumOfOpenOpportunitiesRevenue'];
const withoutNoted = (name: string, value: unknown) => (notedFacts.includes(name) ? undefined : value);

/** Changes whenever users change the record, and stays the same over a restart of the server. */
export function changeIndicatorOf(record: JsonObject): string {
  return createHash('sha1').update(JSON.stringify(record, withoutNoted)).digest('hex');
}

/** Whether an If-Match or If-None-Match header names this ETag. */
export function namesTag(header: string, etag: string): boolean {
  return header.split(',').some((tag) => tag.trim() === '*' || tag.trim() === etag);
}
