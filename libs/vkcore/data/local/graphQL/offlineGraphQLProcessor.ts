import { Constants } from '../../../constants/index.ts';
import { MetadataProvider } from '../../../definition/metadataProvider.ts';
import { Row } from '../../../model/row.ts';
import { copyValues } from '../../../model/snapshot.ts';
import type { ObjectDescrip } from '../../../offline/descriptors/objectDescrip.ts';
import { toRows } from '../../../offline/overlay/cachedRows.ts';
import type { PersistenceManager } from '../../../offline/persistenceManager.ts';
import type { RecordValues } from '../../../util/values.ts';
import { createLocalPage } from '../localPage.ts';
import { GQLResponseCollection, GQLRow } from './gqlResponseCollection.ts';

/**
 * Records of an answer, by resource. Each record contains lists of its related records, under the names of their
 * resources.
 */
export type GraphQLData = Readonly<Record<string, unknown>>;

/** Type and key of a record, and the keys of its related records by type. */
interface NestedRecord {
  readonly type: string;
  readonly key: string;
  readonly related: Readonly<Record<string, readonly string[]>>;
}

interface FlatAnswer {
  /** Which related records belong to which record. */
  readonly nestedInfo: readonly NestedRecord[];
  /** All records, by type. */
  readonly data: ReadonlyMap<string, readonly RecordValues[]>;
}

/** Returns the URL under which an answer is stored. */
export function encodeURL(prefixUrl: string, requestText: string): string {
  return `${prefixUrl}?query=${encodeURIComponent(requestText)}`;
}

/**
 * Converts an answer to rows. `resource` is the type of the top-level records, if the answer uses another name for it.
 */
export async function transformToGraphQLResponse(data: GraphQLData, resource?: string): Promise<GQLResponseCollection> {
  const provider = await MetadataProvider.getInstance();
  const toRow = (type: string, view: string, values: RecordValues) => {
    const shape = provider.findShape(type, view);
    return shape ? [new Row(shape, values)] : [];
  };
  const response = new GQLResponseCollection();
  for (const { type, values, related } of separateRelated(data, provider, resource)) {
    for (const row of toRow(type, Constants.DETAIL_VIEW, values)) {
      const record = new GQLRow(type, row);
      for (const [name, records] of related) {
        const rows = records.flatMap((each) => toRow(name, Constants.LIST_VIEW, each));
        record.addRelatedObjects(name, createLocalPage(rows));
      }
      response.addRow(record);
    }
  }
  return response;
}

export async function flattenNestedGraphQLResponse(answer: GraphQLData): Promise<FlatAnswer> {
  const provider = await MetadataProvider.getInstance();
  const data = new Map<string, RecordValues[]>();
  /** Collects records to store, and returns their keys. Records without a key can't be stored. */
  const collectRecords = (type: string, records: readonly RecordValues[]): readonly string[] => {
    const keyName = provider.findType(type)?.primaryKey ?? '';
    const storable = records.filter((values) => values[keyName]);
    const collected = data.get(type);
    if (collected) collected.push(...storable);
    else data.set(type, storable);
    return storable.map((values) => String(values[keyName]));
  };
  const nestedInfo = separateRelated(answer, provider).flatMap(({ type, values, related }) => {
    const keys = related.map(([name, records]) => [name, collectRecords(name, records)] as const);
    return collectRecords(type, [values]).map((key) => ({ type, key, related: Object.fromEntries(keys) }));
  });
  return { nestedInfo, data };
}

/** Restores an answer from its nesting and the stored records. Records that no longer exist are omitted. */
export async function reconstructGraphqlResponse(
  manager: PersistenceManager,
  nestedInfo: unknown,
  records: readonly ObjectDescrip[],
): Promise<GQLResponseCollection> {
  if (!isNesting(nestedInfo)) return new GQLResponseCollection();
  const provider = await MetadataProvider.getInstance();
  const rows = await toRows(manager, records, ({ objectType }) =>
    provider.findShape(objectType, Constants.DETAIL_VIEW),
  );
  const rowsByKey = new Map(rows.map((row) => [`${row._getResourceName()} ${row.getPrimaryKeyValue()}`, row]));
  const valuesOf = (type: string, key: string) => {
    const row = rowsByKey.get(`${type} ${key}`);
    // Copy the values, because a record can be related to several others.
    return row ? [{ ...copyValues(row.currentValues), [Constants.USER_FAVORITE_FIELD]: row.isFavorite() }] : [];
  };
  const data: Record<string, RecordValues[]> = {};
  for (const { type, key, related } of nestedInfo) {
    const lists = Object.entries(related).map(([name, keys]) => [name, keys.flatMap((each) => valuesOf(name, each))]);
    data[type] ??= [];
    data[type].push(...valuesOf(type, key).map((values) => ({ ...values, ...Object.fromEntries(lists) })));
  }
  return transformToGraphQLResponse(data);
}

interface SeparatedRecord {
  readonly type: string;
  /** Without the related records. */
  readonly values: RecordValues;
  readonly related: readonly (readonly [type: string, records: readonly RecordValues[]])[];
}

function separateRelated(data: GraphQLData, provider: MetadataProvider, resource?: string): readonly SeparatedRecord[] {
  return Object.entries(data).flatMap(([name, records]) =>
    (isRecords(records) ? records : []).map((record) => {
      const members = Object.entries(record);
      const related = members.flatMap(([member, value]) =>
        isRecords(value) && provider.findType(member) ? [[member, value] as const] : [],
      );
      const names = new Set(related.map(([member]) => member));
      const values = Object.fromEntries(members.filter(([member]) => !names.has(member)));
      return { type: resource ?? name, values, related };
    }),
  );
}

function isRecords(value: unknown): value is readonly RecordValues[] {
  return Array.isArray(value) && value.every((each) => typeof each === 'object' && each !== null);
}

/** Stored values are either unchanged or missing, so this check is sufficient. */
const isNesting = (value: unknown): value is readonly NestedRecord[] => Array.isArray(value);
