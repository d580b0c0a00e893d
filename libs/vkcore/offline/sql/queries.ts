import { MetadataProvider } from '../../definition/metadataProvider.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import type { QuerySet } from '../../model/querySet.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { indexTableOf, resourceOf } from '../db/names.ts';
import type { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { buildCondition, type IndexMap } from './conditions.ts';
import { IndexTable } from './indexTable.ts';
import { isAccessible, isNotDeleted, objectColumns, toObjectDescrip } from './objects.ts';
import type { CachedRecords } from './records.ts';
import { type FoundRecords, rankRecords } from './textSearch.ts';

interface TextSearch {
  readonly text: string;
  /** Default: 20. */
  readonly limit?: number | undefined;
  /** Default: all resources that have records. */
  readonly resources?: readonly string[] | undefined;
  /** Further conditions, for a single resource only. Without them, `sort` has no effect. */
  readonly query?: QuerySet | undefined;
  readonly sort?: readonly QueryParam[] | undefined;
}

interface RecordSelection {
  readonly objectType: string;
  /** Only returns records that the device has stored after this time, in milliseconds since 1970. */
  readonly storedAfter?: number | undefined;
}

/** Runs queries on the cached records, for lists and searches without a server. */
export class LocalQueries {
  constructor(
    private readonly database: MobileDatabase,
    private readonly records: CachedRecords,
  ) {}

  /**
   * Returns the records of the type `objectType` that fulfill the query. If `type` is given, the conditions can be on
   * any of its attributes. Otherwise, conditions are ignored if no query of the application definition uses their
   * attribute. With `countsAccess`, counts a use of each record.
   */
  getObjectsWithQuery = async (
    { objectType, storedAfter = -1 }: RecordSelection,
    query: QuerySet,
    type?: TypeDefinition,
    countsAccess = false,
  ): Promise<readonly ObjectDescrip[]> => {
    const attributes = [...query.keys()].flatMap((name) => type?.attributes.get(name) ?? []);
    const extraColumns = new Map(attributes.map((attribute) => [attribute.name, attribute.type]));
    const index = query.size > 0 ? await IndexTable.of(objectType, extraColumns) : undefined;
    const found = await this.database.transaction('getObjects', async (tx) => {
      const columns = await index?.prepare(tx);
      // No attribute is indexed, so no record can fulfill the conditions.
      if (columns?.size === 0) return [];
      const condition = columns && buildCondition(query, columns);
      // With a CROSS JOIN, SQLite reads the index table first, and then only the matching records.
      const source = index ? `${index.name} i CROSS JOIN object o ON o.pri_key = i.pri_key` : 'object o';
      const { rows } = await tx.execute(
        `SELECT ${objectColumns} FROM ${source}
          WHERE o.obj_type = ? AND ifnull(o.timestamp, 0) > ? AND ${condition?.sql ?? 'TRUE'} AND ${isAccessible}
            AND ${isNotDeleted}`,
        [objectType, storedAfter, ...(condition?.params ?? [])],
      );
      return rows.map(toObjectDescrip);
    });
    if (countsAccess) await this.records.countUse(found);
    return found;
  };

  findByText = async ({ text, limit, resources = [], query, sort = [] }: TextSearch): Promise<FoundRecords> => {
    const indices = [...(await this.getIndices())].map(
      ([table, attributes]) => [resourceOf(table), attributes] as const,
    );
    const searchedIndices = indices.filter(([resource]) => resources.length === 0 || resources.includes(resource));
    const [resource, ...others] = resources;
    const index = query && resource && others.length === 0 ? await IndexTable.of(resource) : undefined;
    return this.database.transaction('getObjectsUsingSearchTextAndQParams', async (tx) => {
      const columns = await index?.prepare(tx);
      const [order] = sort;
      const conditions = {
        where: query && columns?.size ? buildCondition(query, columns) : undefined,
        order: order?.attribute && columns?.has(order.attribute) ? order : undefined,
      };
      return rankRecords(tx, searchedIndices, text, { ...conditions, limit: limit || 20 });
    });
  };

  /** Returns the searched attributes of all resources that have records on the device. */
  getIndices = async (): Promise<IndexMap> => {
    const provider = await MetadataProvider.getInstance();
    return this.database.transaction('getIndices', async (tx) => {
      const tables = (await IndexTable.readResources(tx)).map(async (resource) => {
        const columns = await (await IndexTable.of(resource)).prepare(tx);
        // Resources that are no longer in the definition aren't searched.
        const attributes = provider.findType(resource)?.getSearchAttribues() ?? [];
        return [indexTableOf(resource), attributes.filter((attribute) => columns.has(attribute))] as const;
      });
      return new Map((await Promise.all(tables)).filter(([, attributes]) => attributes.length > 0));
    });
  };
}
