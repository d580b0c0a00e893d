import type { SqlTransaction } from 'platform';
import type { QueryParam } from '../../model/queryParam.ts';
import { toSearchWords } from '../../util/searchText.ts';
import { indexTableOf, quoteName } from '../db/names.ts';
import type { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { join, matchesAll, type SqlPiece, searchedRows } from './conditions.ts';
import { isKept, isListed, objectColumns, toObjectDescrip } from './objects.ts';

export interface FoundRecords {
  readonly records: readonly ObjectDescrip[];
  /** How many there are without the limit. */
  readonly total: number;
}

interface Options {
  /** On the rows `i` of the only index table. */
  readonly where: SqlPiece | undefined;
  readonly order: QueryParam | undefined;
  readonly limit: number;
}

/** As `matchText` scores. */
const scoreOf = 'CASE instr(text, ?) WHEN 1 THEN 3 ELSE iif(instr(text, ?) < instr(text, char(10)), 2, 1) END';

/** The hits of one resource, with the value that they are ordered by. */
function findHits(
  resource: string,
  attributes: readonly string[],
  words: readonly string[],
  { where, order }: Options,
): SqlPiece {
  const sorted = order?.attribute ? `i.${quoteName(order.attribute)}` : 'NULL';
  const score = words.map(() => scoreOf).join(' + ') || '0';
  const rows = searchedRows(indexTableOf(resource), attributes, sorted, where?.sql);
  return {
    sql: `SELECT ? AS obj_type, pri_key, sorted, ${score} AS score FROM ${rows} WHERE ${matchesAll(words)}`,
    params: [resource, ...words.flatMap((word) => [word, word]), ...(where?.params ?? []), ...words],
  };
}

/** The records of these resources that have each word of a text in one of their attributes, best match first. */
export async function rankRecords(
  tx: SqlTransaction,
  searched: readonly (readonly [resource: string, attributes: readonly string[]])[],
  text: string,
  options: Options,
): Promise<FoundRecords> {
  if (searched.length === 0) return { records: [], total: 0 };
  const words = toSearchWords(text);
  const hits = join(
    searched.map(([resource, attributes]) => findHits(resource, attributes, words, options)),
    ' UNION ALL ',
  );
  const direction = options.order?.direction?.toLowerCase() === 'descending' ? 'DESC' : 'ASC';
  const best = await tx.execute(
    `SELECT o.obj_id, count(*) OVER () AS total FROM (${hits.sql}) hit
      CROSS JOIN object o ON o.obj_type = hit.obj_type AND o.pri_key = hit.pri_key WHERE ${isListed} AND ${isKept}
      ORDER BY sorted COLLATE NOCASE ${direction}, score DESC, o.obj_id LIMIT ?`,
    [...hits.params, options.limit],
  );
  // Only now their values, which may be large.
  const { rows } = await tx.execute(
    `SELECT ${objectColumns} FROM json_each(?) id JOIN object o ON o.obj_id = id.value ORDER BY id.key`,
    [JSON.stringify(best.rows.map(({ obj_id }) => obj_id))],
  );
  return { records: rows.map(toObjectDescrip), total: Number(best.rows[0]?.total ?? 0) };
}
