import { Constants } from '../../constants/index.ts';
import type { DataSource } from '../../data/manager/dataProviderChooser.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Row } from '../../model/row.ts';
import type { FunctionAction } from '../../state/store.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { readDeviceThenServer } from '../answers.ts';
import { resolveListQuery } from '../lists/listQuery.ts';
import { readPage } from '../lists/readPage.ts';
import { phasesAt } from '../phases.ts';
import type { RouteDef } from '../requests/routeDef.ts';

interface RecordLink {
  readonly rel?: string;
  /** Object type of the linked record. */
  readonly name?: string;
}

const linksOf = ({ links, '@context': context }: RecordValues): readonly RecordLink[] =>
  [links, (context as { links?: unknown } | undefined)?.links].flatMap((list) => (Array.isArray(list) ? list : []));

/**
 * Returns the key of a record. If only the record's values are given, their "self" link provides the object type, which
 * defines the name of the key.
 */
async function findRecordKey(record: Row | RecordValues | undefined): Promise<unknown> {
  if (!record || record instanceof Row) return record?.getPrimaryKeyValue();
  const type = linksOf(record).find(({ rel }) => rel === 'self')?.name;
  const { primaryKey } = (type && (await MetadataProvider.getInstance()).findType(type)) || {};
  return primaryKey && record[primaryKey];
}

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote } = Constants;

/** Fetches the server's suggestions for the request's record. Resolves when the device has answered. */
export function fetchSuggestions(key: string, request: RouteDef): FunctionAction<Promise<void>> {
  const { objectName, row } = request;
  /** Returns undefined for a record that the server doesn't have yet. */
  const prepareRead = async (source: DataSource) => {
    const value = await findRecordKey(row);
    if (!value || isLocalPrimaryKey(value)) return undefined;
    const recordQuery = { dynamicParams: [{ id: 'ParentObjectId', operator: 'equals', value }] };
    const query = await resolveListQuery({ objectName, query: recordQuery });
    return () => readPage(query, source);
  };
  return readDeviceThenServer({
    phases: phasesAt('FETCH_SUGGESTIONS', { key }),
    readLocal: async () => (await prepareRead(local))?.() ?? new CollectionOfRows(),
    prepareRemote: () => prepareRead(remote),
  });
}
