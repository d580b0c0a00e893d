import type { SqlTransaction } from 'platform';
import type { QueryParam } from '../../model/queryParam.ts';
import { toSearchWords } from '../../util/searchText.ts';
import { indexTableOf, quoteName } from '../db/names.ts';
import type { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { join, matchesAll, type SqlPiece, searchedRows } from './conditions.ts';
import { isAccessible, isNotDeleted, objectColumns, toObjectDescrip } from './objects.ts';

export interface FoundRecords {
  readonly records: readonly ObjectDescrip[];
  /** Number of matching records, regardless of the limit. */
  readonly total: number;
}

interface Options {
  /**
   * Condition on the rows of an index table, which has the alias `i`. Only possible if a single resource is searched.
   */
  readonly where: SqlPiece | undefined;
  readonly order: QueryParam | undefined;
  readonly limit: number;
}

/**
 * Score of one word, the same as in `matchText`: 3 at the start of the text, 2 in its first line, which is the name,
 * otherwise 1.
 */
const scoreOf =
  'CASE instr(text, ?) WHEN 1 THEN 3 WHEN 0 THEN 1 ELSE iif(instr(text, ?) < instr(text, char(10)), 2, 1) END';

/** Returns the matches in one resource, with the value to sort them by. */
function findHits(
  resource: string,
  attributes: readonly string[],
  words: readonly string[],
  { where, order }: Options,
): SqlPiece {
  const sortValue = order?.attribute ? `i.${quoteName(order.attribute)}` : 'NULL';
  const score = words.map(() => scoreOf).join(' + ') || '0';
  const rows = searchedRows(indexTableOf(resource), attributes, sortValue, where?.sql);
  return {
    sql: `SELECT ? AS obj_type, pri_key, sorted, ${score} AS score FROM ${rows} WHERE ${matchesAll(words)}`,
    params: [resource, ...words.flatMap((word) => [word, word]), ...(where?.params ?? []), ...words],
  };
}

/** Returns the records of these resources that contain each word of the text in any attribute, best match first. */
export async function rankRecords(
  tx: SqlTransaction,
  searchedAttributes: readonly (readonly [resource: string, attributes: readonly string[]])[],
  text: string,
  options: Options,
): Promise<FoundRecords> {
  if (searchedAttributes.length === 0) return { records: [], total: 0 };
  const words = toSearchWords(text);
  const hits = join(
    searchedAttributes.map(([resource, attributes]) => findHits(resource, attributes, words, options)),
    ' UNION ALL ',
  );
  const direction = options.order?.direction?.toLowerCase() === 'descending' ? 'DESC' : 'ASC';
  const best = await tx.execute(
    `SELECT o.obj_id, count(*) OVER () AS total FROM (${hits.sql}) hit
      CROSS JOIN object o ON o.obj_type = hit.obj_type AND o.pri_key = hit.pri_key WHERE ${isAccessible} AND ${isNotDeleted}
      ORDER BY sorted IS NULL, sorted COLLATE NOCASE ${direction}, score DESC, o.obj_id LIMIT ?`,
    [...hits.params, options.limit],
  );
  // Reads the values only for the best matches, since they may be large.
  const { rows } = await tx.execute(
    `SELECT ${objectColumns} FROM json_each(?) id JOIN object o ON o.obj_id = id.value ORDER BY id.key`,
    [JSON.stringify(best.rows.map(({ obj_id }) => obj_id))],
  );
  return { records: rows.map(toObjectDescrip), total: Number(best.rows[0]?.total ?? 0) };
}
