import { Constants } from '../../constants/index.ts';
import { getActiveResources } from '../../definition/resourceNames.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { getFavoriteFieldValueFromPayload } from '../../model/favorites.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { indexTableOf, resourceOf } from '../db/names.ts';
import type { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { buildTextCondition, type IndexMap, type SqlPiece } from './conditions.ts';
import { scoreFavorites } from './favoriteScores.ts';
import { isAccessible, isNotDeleted, objectColumns, toObjectDescrip } from './objects.ts';
import type { LocalQueries } from './queries.ts';
import type { CachedRecords } from './records.ts';

/** An entry in the server's list of recently used records, on this or another device. */
interface RecentItem {
  readonly EntityName?: string;
  readonly ObjectId?: string | number;
  /** Milliseconds since 1970. */
  readonly AccessDate?: number;
}

const anyRecord: SqlPiece = { sql: 'TRUE', params: [] };

const typeCondition = (types: readonly string[]): SqlPiece => ({
  sql: 'o.obj_type IN (SELECT value FROM json_each(?))',
  params: [JSON.stringify(types)],
});

/**
 * The records that the user needs most: recently used, often used, or marked as favorites. They are few among many, so
 * the statements start with the table of uses.
 */
export class UsedRecords {
  constructor(
    private readonly database: MobileDatabase,
    private readonly records: CachedRecords,
    private readonly queries: LocalQueries,
  ) {}

  /**
   * Returns the last used record first. `searchText` only has an effect together with a type whose records can be
   * searched.
   */
  getRecents = async (
    maximumAge?: number,
    objectType?: string,
    searchText?: string,
  ): Promise<readonly ObjectDescrip[]> => {
    const since = maximumAge === undefined ? 0 : Date.now() - maximumAge;
    const typeSql = objectType ? typeCondition([objectType]) : anyRecord;
    const textSql = objectType && searchText ? await this.#buildTextCondition(objectType, searchText) : anyRecord;
    const active = new Set(await getActiveResources());
    const { rows } = await this.database.execute(
      'getRecents',
      `SELECT ${objectColumns}, a.count, a.last_accessed FROM object_access a CROSS JOIN object o ON o.obj_id = a.obj_id
        WHERE a.last_accessed > ? AND ${typeSql.sql} AND ${textSql.sql} AND ${isAccessible} AND ${isNotDeleted}
        ORDER BY a.last_accessed DESC LIMIT ?`,
      [since, ...typeSql.params, ...textSql.params, Constants.REC_FAV_REC_LIMIT],
    );
    return rows.map(toObjectDescrip).filter((record) => active.has(record.objectType));
  };

  /** Returns the records that the user marked or often uses, best first, each with its score. */
  getFavorites = async (objectTypes: readonly string[], searchText?: string): Promise<readonly ObjectDescrip[]> => {
    const condition = searchText
      ? buildTextCondition(await this.queries.getIndices(), searchText, objectTypes)
      : typeCondition(objectTypes);
    return this.database.transaction('getFavorites', async (tx) => {
      const { rows } = await tx.execute(
        `WITH o AS MATERIALIZED (SELECT obj_id, obj_type, pri_key, is_favourite, is_deleted FROM object WHERE obj_id IN
          (SELECT obj_id FROM object_access WHERE count > ? AND last_accessed > ?
            UNION SELECT obj_id FROM object WHERE is_favourite = 'y'))
          SELECT o.obj_id, o.is_favourite, a.count, a.last_accessed FROM o LEFT JOIN object_access a ON a.obj_id = o.obj_id
          WHERE ${condition.sql} AND ${isAccessible} AND ${isNotDeleted}`,
        [
          Constants.FAV_COUNT_THRESHOLD,
          Date.now() - Constants.FAV_NO_OF_DAYS_LIMIT * Constants.MS_IN_A_DAY,
          ...condition.params,
        ],
      );
      const uses = rows.map(({ obj_id, is_favourite, count, last_accessed }) => {
        const isMarked = is_favourite === 'y';
        return { objectId: Number(obj_id), isMarked, count: Number(count), lastAccessed: Number(last_accessed) };
      });
      const best = scoreFavorites(uses).slice(0, Constants.REC_FAV_REC_LIMIT);
      // Reads the values only for the best records, since they may be large.
      const found = await tx.execute(
        `SELECT ${objectColumns}, a.count, a.last_accessed FROM json_each(?) id JOIN object o ON o.obj_id = id.value
          LEFT JOIN object_access a ON a.obj_id = o.obj_id ORDER BY id.key`,
        [JSON.stringify(best.map(([{ objectId }]) => objectId))],
      );
      return found.rows.map((row, place) => Object.assign(toObjectDescrip(row), { score: best[place]?.[1] }));
    });
  };

  /** Without types, returns the favorites of all searchable types. */
  getUserMarkedFavorites = async (
    objectTypes?: readonly string[],
    searchText?: string,
  ): Promise<readonly ObjectDescrip[]> => {
    const indices: IndexMap = objectTypes && !searchText ? new Map() : await this.queries.getIndices();
    const types = objectTypes ?? [...indices.keys()].map(resourceOf);
    if (types.length === 0) return [];
    const condition = searchText ? buildTextCondition(indices, searchText, types) : typeCondition(types);
    const sql = `SELECT ${objectColumns} FROM object o
      WHERE o.is_favourite = 'y' AND ${condition.sql} AND ${isAccessible} AND ${isNotDeleted}`;
    const { rows } = await this.database.execute('getUserMarkedFavorites', sql, condition.params);
    return rows.map(toObjectDescrip);
  };

  /** Marks a record as a favorite, or removes the mark. Counts as a use. */
  toggleFavorite = async (objectType: string, primaryKey: string | number): Promise<void> => {
    const { rows } = await this.database.execute(
      'toggleFavorite',
      `UPDATE object SET is_favourite = iif(is_favourite = 'n', 'y', 'n') WHERE obj_type = ? AND pri_key = ?
        RETURNING obj_id`,
      [objectType, String(primaryKey)],
    );
    await this.records.countUse(rows.map(toObjectDescrip));
  };

  /** Accepts "y", true and similar values for a favorite. */
  setUserFavoriteValue = async (objectType: string, primaryKey: string | number, value: unknown): Promise<void> => {
    const mark = getFavoriteFieldValueFromPayload({ value }, 'value') ?? 'n';
    const sql = 'UPDATE object SET is_favourite = ? WHERE obj_type = ? AND pri_key = ?';
    await this.database.execute('setUserFavoriteValue', sql, [mark, objectType, String(primaryKey)]);
  };

  /** Updates the times of last use with those from other devices. */
  updateAccessDatesForRecentItems = async (items: readonly RecentItem[] = []): Promise<void> => {
    const uses = items.flatMap(({ EntityName, ObjectId, AccessDate }) =>
      EntityName && ObjectId && AccessDate ? [[EntityName, String(ObjectId), AccessDate]] : [],
    );
    if (uses.length === 0) return;
    await this.database.execute(
      'updateAccessDatesForRecentItems',
      `UPDATE object_access SET last_accessed = latest.time FROM
        (SELECT value ->> 0 AS obj_type, value ->> 1 AS pri_key, max(value ->> 2) AS time FROM json_each(?) GROUP BY 1, 2)
          AS latest
        WHERE object_access.obj_type = latest.obj_type AND object_access.pri_key = latest.pri_key
          AND last_accessed < latest.time`,
      [JSON.stringify(uses)],
    );
    VKCoreLogger.getLogger().info('updateAccessDatesForRecentItems is successful');
  };

  /** Returns the records with their uses. Includes records whose deletion is pending. */
  getObjectsUsingPrimaryKeys = async (
    objectType: string,
    primaryKeys: readonly (string | number)[],
    isNewestFirst = true,
  ): Promise<readonly ObjectDescrip[]> => {
    if (!objectType || primaryKeys.length === 0) return [];
    const { rows } = await this.database.execute(
      'getObjectsUsingPrimaryKeys',
      `SELECT ${objectColumns}, a.count, a.last_accessed FROM object o JOIN object_access a ON a.obj_id = o.obj_id
        WHERE o.obj_type = ? AND o.pri_key IN (SELECT value FROM json_each(?))
        ${isNewestFirst ? 'ORDER BY a.last_accessed DESC' : ''}`,
      [objectType, JSON.stringify(primaryKeys.map(String))],
    );
    return rows.map(toObjectDescrip);
  };

  /** Ignores items without a type or key. */
  getObjectsUsingObjectTypeAndPrimaryKeys = (items: readonly RecentItem[] = []): Promise<readonly ObjectDescrip[]> =>
    this.records.getSearchedObjects(
      items.map(({ EntityName = '', ObjectId = '' }) => ({ objectType: EntityName, primaryKey: String(ObjectId) })),
    );

  /** Stores a record that the search service found, with its search values. */
  addElasticObject = (descriptor: ObjectDescrip, type: TypeDefinition): Promise<number> =>
    this.records.addObject(descriptor, true, type);

  async #buildTextCondition(objectType: string, searchText: string): Promise<SqlPiece> {
    const indices = await this.queries.getIndices();
    return indices.has(indexTableOf(objectType)) ? buildTextCondition(indices, searchText, [objectType]) : anyRecord;
  }
}
