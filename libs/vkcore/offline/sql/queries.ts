import type { SqlTransaction } from 'platform';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import type { QuerySet } from '../../model/querySet.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { indexTableOf, resourceOf } from '../db/names.ts';
import type { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { buildCondition, type IndexMap, join, type SqlPiece } from './conditions.ts';
import { IndexTable } from './indexTable.ts';
import { isKept, isListed, objectColumns, toObjectDescrip } from './objects.ts';
import type { CachedRecords } from './records.ts';
import { type FoundRecords, rankRecords } from './textSearch.ts';

interface TextSearch {
  readonly text: string;
  /** 20 without one. */
  readonly limit?: number | undefined;
  /** All that have records, when there are none. */
  readonly resources?: readonly string[] | undefined;
  /** Narrows the records of a single resource down. Only then they have an order other than by how well they match. */
  readonly query?: QuerySet | undefined;
  readonly sort?: readonly QueryParam[] | undefined;
}

interface Selection {
  /** Joined as `i`. */
  readonly index?: IndexTable | undefined;
  readonly conditions: readonly (SqlPiece | undefined)[];
}

/** Answers queries from the cached records, for lists and searches without a server. */
export class LocalQueries {
  constructor(
    private readonly database: MobileDatabase,
    private readonly records: CachedRecords,
  ) {}

  /**
   * The records of the template's type that meet the query's conditions. The type definition lets these be on any of its
   * attributes, else those that no query of the application definition has are left out. With `countsAccess`, each record
   * counts as used.
   */
  async getObjectsWithQuery(
    { objectType }: Pick<ObjectDescrip, 'objectType'>,
    query: QuerySet,
    type?: TypeDefinition,
    countsAccess = false,
  ): Promise<readonly ObjectDescrip[]> {
    const attributes = [...query.keys()].flatMap((name) => type?.attributes.get(name) ?? []);
    const asked = new Map(attributes.map((attribute) => [attribute.name, attribute.type]));
    const index = query.size > 0 ? await IndexTable.of(objectType, asked) : undefined;
    const found = await this.database.transaction('getObjects', async (tx) => {
      const columns = await index?.prepare(tx);
      // Conditions on what nothing is known of: nothing is found.
      if (columns?.size === 0) return [];
      const ofType = { sql: 'o.obj_type = ?', params: [objectType] };
      return select(tx, { index, conditions: [ofType, columns && buildCondition(query, columns)] });
    });
    if (countsAccess) await this.records.countUse(found);
    return found;
  }

  /** As `findByText`, for callers that do not ask how many there are. */
  async getObjectsUsingSearchTextAndQParams(
    text: string,
    limit?: number,
    resources?: readonly string[],
    query?: QuerySet,
    sort?: readonly QueryParam[],
  ): Promise<readonly ObjectDescrip[]> {
    return (await this.findByText({ text, limit, resources, query, sort })).records;
  }

  async findByText({ text, limit, resources = [], query, sort = [] }: TextSearch): Promise<FoundRecords> {
    const indices = [...(await this.getIndices())].map(
      ([table, attributes]) => [resourceOf(table), attributes] as const,
    );
    const searched = indices.filter(([resource]) => resources.length === 0 || resources.includes(resource));
    const [resource, ...others] = resources;
    const index = query && resource && others.length === 0 ? await IndexTable.of(resource) : undefined;
    return this.database.transaction('getObjectsUsingSearchTextAndQParams', async (tx) => {
      const columns = await index?.prepare(tx);
      const [order] = sort;
      const conditions = {
        where: query && columns?.size ? buildCondition(query, columns) : undefined,
        order: order?.attribute && columns?.has(order.attribute) ? order : undefined,
      };
      return rankRecords(tx, searched, text, { ...conditions, limit: limit || 20 });
    });
  }

  /** The search attributes of all resources that have records here. */
  async getIndices(): Promise<IndexMap> {
    const provider = await MetadataProvider.getInstance();
    return this.database.transaction('getIndices', async (tx) => {
      const tables = (await IndexTable.readResources(tx)).map(async (resource) => {
        const columns = await (await IndexTable.of(resource)).prepare(tx);
        // A resource that the definition no longer has is not searched.
        const attributes = provider.findType(resource)?.getSearchAttribues() ?? [];
        return [indexTableOf(resource), attributes.filter((attribute) => columns.has(attribute))] as const;
      });
      return new Map((await Promise.all(tables)).filter(([, attributes]) => attributes.length > 0));
    });
  }
}

async function select(tx: SqlTransaction, { index, conditions }: Selection): Promise<readonly ObjectDescrip[]> {
  const pieces = conditions.filter((piece) => piece !== undefined);
  const { sql, params } = join([...pieces, { sql: isListed, params: [] }, { sql: isKept, params: [] }], ' AND ');
  // SQLite keeps the order of a CROSS JOIN: whole records are read only of those that the index table lets through.
  const source = index ? `${index.name} i CROSS JOIN object o ON o.pri_key = i.pri_key` : 'object o';
  const { rows } = await tx.execute(`SELECT ${objectColumns} FROM ${source} WHERE ${sql}`, params);
  return rows.map(toObjectDescrip);
}
