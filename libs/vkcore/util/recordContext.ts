import { sha1Hex } from './hashes.ts';
import type { RecordValues } from './values.ts';

/** A link among a record's values. Records of a picker's list have the address in `link`. */
interface RecordLink {
  readonly rel?: string;
  readonly href?: string;
  readonly link?: string;
  readonly properties?: { readonly changeIndicator?: string };
}

/** What the server tells about a record beside its attributes. */
interface RecordContext {
  readonly links?: readonly RecordLink[];
  readonly headers?: { readonly ETag?: string };
}

interface HasValues {
  getCurrentValues(): RecordValues;
}

const selfLinks = (links: readonly RecordLink[] = []) => links.filter(({ rel }) => rel === 'self');

function contextOf(values: RecordValues): RecordContext {
  return (values['@context'] ?? {}) as RecordContext;
}

function linksOf(values: RecordValues): readonly RecordLink[] | undefined {
  return values.links as readonly RecordLink[] | undefined;
}

/** The ETag of the server's state that the values are; empty when it sent none. */
export function getEtag(values: RecordValues): string {
  const indicators = selfLinks(linksOf(values)).flatMap(({ properties }) => properties?.changeIndicator ?? []);
  return contextOf(values).headers?.ETag ?? indicators.at(-1) ?? '';
}

export function getEtagHash(row: HasValues): string | undefined {
  const values = row.getCurrentValues();
  const links = linksOf(values);
  const etag = links ? selfLinks(links)[0]?.properties?.changeIndicator : contextOf(values).headers?.ETag;
  return etag ? sha1Hex(etag) : undefined;
}

/** The record's address, also of one that was read by GraphQL. */
export function findSelfLinkFromRow(row: HasValues): string | undefined {
  const values = row.getCurrentValues();
  const [link] = [...selfLinks(linksOf(values)), ...selfLinks(contextOf(values).links)];
  return link?.href ?? link?.link;
}
