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
import { isKept, isListed, objectColumns, toObjectDescrip } from './objects.ts';
import type { LocalQueries } from './queries.ts';
import type { CachedRecords } from './records.ts';

/** A record that the user opened, here or elsewhere, as the server lists it. */
interface RecentItem {
  readonly EntityName?: string;
  readonly ObjectId?: string | number;
  /** Milliseconds since 1970. */
  readonly AccessDate?: number;
}

const day = 24 * 60 * 60 * 1000;
const everything: SqlPiece = { sql: 'TRUE', params: [] };

const ofTypes = (types: readonly string[]): SqlPiece => ({
  sql: 'o.obj_type IN (SELECT value FROM json_each(?))',
  params: [JSON.stringify(types)],
});

/**
 * The records that the user needs most: used lately, used often, or marked as favourites. They are few among many, so the
 * statements say where to begin: with the uses.
 */
export class UsedRecords {
  constructor(
    private readonly database: MobileDatabase,
    private readonly records: CachedRecords,
    private readonly queries: LocalQueries,
  ) {}

  /** Latest use first. The text narrows one type, if its records are found by texts at all. */
  async getRecents(maximumAge?: number, objectType?: string, searchText?: string): Promise<readonly ObjectDescrip[]> {
    const since = maximumAge === undefined ? 0 : Date.now() - maximumAge;
    const type = objectType ? ofTypes([objectType]) : everything;
    const text = objectType && searchText ? await this.#textIn(objectType, searchText) : everything;
    const active = new Set(await getActiveResources());
    const { rows } = await this.database.execute(
      'getRecents',
      `SELECT ${objectColumns}, a.count, a.last_accessed FROM object_access a CROSS JOIN object o ON o.obj_id = a.obj_id
        WHERE a.last_accessed > ? AND ${type.sql} AND ${text.sql} AND ${isListed} AND ${isKept}
        ORDER BY a.last_accessed DESC LIMIT ?`,
      [since, ...type.params, ...text.params, Constants.REC_FAV_REC_LIMIT],
    );
    return rows.map(toObjectDescrip).filter((record) => active.has(record.objectType));
  }

  /** Those that the user marked and those that are used often, best first, each with its score. */
  async getFavorites(objectTypes: readonly string[], searchText?: string): Promise<readonly ObjectDescrip[]> {
    const wanted = searchText
      ? buildTextCondition(await this.queries.getIndices(), searchText, objectTypes)
      : ofTypes(objectTypes);
    return this.database.transaction('getFavorites', async (tx) => {
      const { rows } = await tx.execute(
        `WITH o AS MATERIALIZED (SELECT obj_id, obj_type, pri_key, is_favourite, is_deleted FROM object WHERE obj_id IN
          (SELECT obj_id FROM object_access WHERE count > ? AND last_accessed > ?
            UNION SELECT obj_id FROM object WHERE is_favourite = 'y'))
          SELECT o.obj_id, o.is_favourite, a.count, a.last_accessed FROM o LEFT JOIN object_access a ON a.obj_id = o.obj_id
          WHERE ${wanted.sql} AND ${isListed} AND ${isKept}`,
        [Constants.FAV_COUNT_THRESHOLD, Date.now() - Constants.FAV_NO_OF_DAYS_LIMIT * day, ...wanted.params],
      );
      const uses = rows.map(({ obj_id, is_favourite, count, last_accessed }) => {
        const isMarked = is_favourite === 'y';
        return { objectId: Number(obj_id), isMarked, count: Number(count), lastAccessed: Number(last_accessed) };
      });
      const best = scoreFavorites(uses).slice(0, Constants.REC_FAV_REC_LIMIT);
      // Only now their values, which may be large.
      const found = await tx.execute(
        `SELECT ${objectColumns}, a.count, a.last_accessed FROM json_each(?) id JOIN object o ON o.obj_id = id.value
          LEFT JOIN object_access a ON a.obj_id = o.obj_id ORDER BY id.key`,
        [JSON.stringify(best.map(([{ objectId }]) => objectId))],
      );
      return found.rows.map((row, place) => Object.assign(toObjectDescrip(row), { score: best[place]?.[1] }));
    });
  }

  /** Without types, of all that are found by texts. */
  async getUserMarkedFavorites(
    objectTypes?: readonly string[],
    searchText?: string,
  ): Promise<readonly ObjectDescrip[]> {
    const indices: IndexMap = objectTypes && !searchText ? new Map() : await this.queries.getIndices();
    const types = objectTypes ?? [...indices.keys()].map(resourceOf);
    if (types.length === 0) return [];
    const wanted = searchText ? buildTextCondition(indices, searchText, types) : ofTypes(types);
    const sql = `SELECT ${objectColumns} FROM object o
      WHERE o.is_favourite = 'y' AND ${wanted.sql} AND ${isListed} AND ${isKept}`;
    const { rows } = await this.database.execute('getUserMarkedFavorites', sql, wanted.params);
    return rows.map(toObjectDescrip);
  }

  /** Marks a record as a favourite, or takes the mark away. That counts as a use of it. */
  async toggleFavorite(objectType: string, primaryKey: string | number): Promise<void> {
    const { rows } = await this.database.execute(
      'toggleFavorite',
      `UPDATE object SET is_favourite = iif(is_favourite = 'n', 'y', 'n') WHERE obj_type = ? AND pri_key = ?
        RETURNING obj_id`,
      [objectType, String(primaryKey)],
    );
    await this.records.countUse(rows.map(toObjectDescrip));
  }

  /** Takes "y", true and the like for a favourite. */
  async setUserFavoriteValue(objectType: string, primaryKey: string | number, value: unknown): Promise<void> {
    const mark = getFavoriteFieldValueFromPayload({ value }, 'value') ?? 'n';
    const sql = 'UPDATE object SET is_favourite = ? WHERE obj_type = ? AND pri_key = ?';
    await this.database.execute('setUserFavoriteValue', sql, [mark, objectType, String(primaryKey)]);
  }

  /** Learns of uses on other devices. */
  async updateAccessDatesForRecentItems(items: readonly RecentItem[] = []): Promise<void> {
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
  }

  /** With their uses. Also those that the user deleted and the server still has. */
  async getObjectsUsingPrimaryKeys(
    objectType: string,
    primaryKeys: readonly (string | number)[],
    isNewestFirst = true,
  ): Promise<readonly ObjectDescrip[]> {
    if (!objectType || primaryKeys.length === 0) return [];
    const { rows } = await this.database.execute(
      'getObjectsUsingPrimaryKeys',
      `SELECT ${objectColumns}, a.count, a.last_accessed FROM object o JOIN object_access a ON a.obj_id = o.obj_id
        WHERE o.obj_type = ? AND o.pri_key IN (SELECT value FROM json_each(?))
        ${isNewestFirst ? 'ORDER BY a.last_accessed DESC' : ''}`,
      [objectType, JSON.stringify(primaryKeys.map(String))],
    );
    return rows.map(toObjectDescrip);
  }

  /** Items without a type or a key are passed over. */
  getObjectsUsingObjectTypeAndPrimaryKeys(items: readonly RecentItem[] = []): Promise<readonly ObjectDescrip[]> {
    return this.records.getSearchedObjects(
      items.map(({ EntityName = '', ObjectId = '' }) => ({ objectType: EntityName, primaryKey: String(ObjectId) })),
    );
  }

  /** Keeps a record that the search service found, and what else is known of it. */
  addElasticObject(descriptor: ObjectDescrip, type: TypeDefinition): Promise<number> {
    return this.records.addObject(descriptor, true, type);
  }

  async #textIn(objectType: string, searchText: string): Promise<SqlPiece> {
    const indices = await this.queries.getIndices();
    return indices.has(indexTableOf(objectType)) ? buildTextCondition(indices, searchText, [objectType]) : everything;
  }
}
