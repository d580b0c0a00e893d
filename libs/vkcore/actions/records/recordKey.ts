import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { Row } from '../../model/row.ts';
import type { RecordValues } from '../../util/values.ts';

interface OwnLink {
  readonly rel?: string;
  /** The record's type. */
  readonly name?: string;
}

const linksOf = ({ links, '@context': context }: RecordValues): readonly OwnLink[] =>
  [links, (context as { links?: unknown } | undefined)?.links].flatMap((own) => (Array.isArray(own) ? own : []));

/** The key of a record that may be known by its values alone: its link to itself then tells its type. */
export async function findRecordKey(record: Row | RecordValues | undefined): Promise<unknown> {
  if (!record || record instanceof Row) return record?.getPrimaryKeyValue();
  const type = linksOf(record).find(({ rel }) => rel === 'self')?.name;
  const { primaryKey } = (type && (await MetadataProvider.getInstance()).findType(type)) || {};
  return primaryKey && record[primaryKey];
}
