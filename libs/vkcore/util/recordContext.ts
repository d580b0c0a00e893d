import { sha1Hex } from './hashes.ts';
import type { RecordValues } from './values.ts';

/** One of the links in a record's values. Records in the list of a picker have the URL in `link`. */
interface RecordLink {
  readonly rel?: string;
  readonly href?: string;
  readonly link?: string;
  readonly properties?: { readonly changeIndicator?: string };
}

/** Metadata that the server sends with a record. */
interface RecordContext {
  readonly links?: readonly RecordLink[];
  readonly headers?: { readonly ETag?: string };
}

interface HasValues {
  readonly currentValues: RecordValues;
}

/** Members of a record or child item that the server sets. Unlike values, they change with every write. */
export const metadataNames: readonly string[] = ['@context', 'links'];

const selfLinks = (links: readonly RecordLink[] = []) => links.filter(({ rel }) => rel === 'self');

function contextOf(values: RecordValues): RecordContext {
  return (values['@context'] ?? {}) as RecordContext;
}

function linksOf(values: RecordValues): readonly RecordLink[] | undefined {
  return values.links as readonly RecordLink[] | undefined;
}

/** Returns the ETag of the revision that the values belong to, without quotes. Empty if the server didn't send one. */
export function getEtag(values: RecordValues): string {
  const indicators = selfLinks(linksOf(values)).flatMap(({ properties }) => properties?.changeIndicator ?? []);
  return unquoteEtag(contextOf(values).headers?.ETag ?? indicators.at(-1) ?? '');
}

/** Some servers quote ETags in records, as in the header. */
export const unquoteEtag = (etag: string): string => etag.replace(/^"(.*)"$/, '$1');

export function getEtagHash(row: HasValues): string | undefined {
  const values = row.currentValues;
  const links = linksOf(values);
  const etag = links ? selfLinks(links)[0]?.properties?.changeIndicator : contextOf(values).headers?.ETag;
  return etag ? sha1Hex(etag) : undefined;
}

/** Returns the record's URL. Also works for records fetched with GraphQL. */
export function findSelfLinkFromRow(row: HasValues): string | undefined {
  const values = row.currentValues;
  const [link] = [...selfLinks(linksOf(values)), ...selfLinks(contextOf(values).links)];
  return link?.href ?? link?.link;
}
