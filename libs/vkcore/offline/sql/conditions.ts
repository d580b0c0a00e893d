import { foldText, type SqlValue } from 'platform';
import { isEmptyValue, type QueryCondition, type QuerySet, splitSearches } from '../../model/querySet.ts';
import { splitValues } from '../../model/restQuery.ts';
import { replaceDates } from '../../util/dates.ts';
import { toExactNumber } from '../../util/exactNumbers.ts';
import { toSearchWords } from '../../util/searchText.ts';
import { quoteName, resourceOf } from '../db/names.ts';
import { type ColumnType, type IndexColumns, keepDigits, toFlag, toMoment } from './indexValues.ts';

/** A piece of a statement with the values that it binds. */
export interface SqlPiece {
  readonly sql: string;
  readonly params: readonly SqlValue[];
}

export function join(pieces: readonly SqlPiece[], separator: string): SqlPiece {
  return { sql: pieces.map(({ sql }) => sql).join(separator), params: pieces.flatMap(({ params }) => params) };
}

const parenthesised = ({ sql, params }: SqlPiece): SqlPiece => ({ sql: `(${sql})`, params });

/** The attributes that a text search looks at, by the name of the index table that holds them. */
export type IndexMap = ReadonlyMap<string, readonly string[]>;

/** `foldText` of an expression. Few texts need more than SQLite's own function, which is many times faster. */
const folded = (text: string) =>
  `CASE WHEN octet_length(${text}) = length(${text}) THEN upper(${text}) ELSE fold(${text}) END`;

/**
 * The rows of an index table, called `i`, with all that each is searched in as `text`, its name in the first line. With a
 * limit, SQLite works a text out once instead of at each place that names it.
 */
export function searchedRows(table: string, attributes: readonly string[], sorted = 'NULL', where = 'TRUE'): string {
  const text = `concat(${attributes.map((name) => `i.${quoteName(name)}, char(10)`).join(', ')})`;
  const plain = `SELECT i.pri_key, ${sorted} AS sorted, ${text} AS text FROM ${quoteName(table)} i WHERE ${where} LIMIT -1`;
  return `(SELECT pri_key, sorted, ${folded('text')} AS text FROM (${plain}) LIMIT -1)`;
}

/** Binds each of the words. */
export const matchesAll = (words: readonly string[]) => words.map(() => 'instr(text, ?)').join(' AND ') || 'TRUE';

/** What a record `o` has to fulfil to be found by a text. Without resources, those of all tables are searched. */
export function buildTextCondition(indices: IndexMap, text: string, resources: readonly string[] = []): SqlPiece {
  const words = toSearchWords(text);
  const searched = [...indices].filter(([table]) => resources.length === 0 || resources.includes(resourceOf(table)));
  const alternatives = searched.map(([table, attributes]) => {
    return {
      sql: `o.obj_type = ? AND o.pri_key IN
        (SELECT pri_key FROM ${searchedRows(table, attributes)} WHERE ${matchesAll(words)})`,
      params: [resourceOf(table), ...words],
    };
  });
  return alternatives.length > 0 ? parenthesised(join(alternatives, ' OR ')) : { sql: 'FALSE', params: [] };
}

interface ColumnCondition extends QueryCondition {
  readonly column: string;
  readonly type: ColumnType;
}

/** What the rows of an index table, called `i`, have to fulfil. Undefined when no condition is left. */
export function buildCondition(query: QuerySet, columns: IndexColumns): SqlPiece | undefined {
  // Each group is an alternative of several conditions; all groups have to hold.
  const groups: ColumnCondition[][] = [];
  for (const [name, condition] of query) {
    const type = columns.get(name);
    if (!type || isEmptyValue(condition.value)) continue;
    const own = { ...condition, column: `i.${quoteName(name)}`, type };
    const last = groups.at(-1);
    if (last && condition.conjunction?.toLowerCase() === 'or') last.push(own);
    else groups.push([own]);
  }
  if (groups.length === 0) return undefined;
  const alternatives = splitSearches(groups).map((group) => parenthesised(join(group.map(buildPredicate), ' OR ')));
  return join(alternatives, ' AND ');
}

type Scalar = string | number;

/** One condition on a column. Texts are equal whatever their case; `column` is part of the statement, values never are. */
function buildPredicate({ column, type, operator = '', value }: ColumnCondition): SqlPiece {
  const given = replaceDates(value);
  const wanted = toScalar(given, type);
  const text = String(wanted);
  const is = (sql: string, ...params: readonly Scalar[]): SqlPiece => ({ sql: `${column} ${sql}`, params });
  // Times are compared as moments, since each may be written in a zone of its own.
  const [own, mark] = type === 'DATETIME' ? [`julianday(${column})`, 'julianday(?)'] : [column, '?'];
  const toLimit = (limit: string) => (type === 'DATETIME' ? toMoment(limit) : keepDigits(limit, type));
  const compare = (sign: string, limit = text): SqlPiece => ({
    sql: `${own} ${sign} ${mark}`,
    params: [toLimit(limit)],
  });
  const equals = (sign: '=' | '<>'): SqlPiece => {
    if (type === 'DATETIME') return compare(sign);
    if (type === 'REAL') return is(`${sign} ?`, keepDigits(toExactNumber(text), type));
    return { sql: `lower(${column}) ${sign} lower(?)`, params: [wanted] };
  };
  switch (operator.toLowerCase()) {
    case 'equals':
      return equals('=');
    case 'notequals': {
      const { sql, params } = equals('<>');
      return { sql: `(${sql} OR ${column} IS NULL)`, params };
    }
    case 'like':
      return { sql: `${folded(column)} LIKE ?`, params: [foldText(text)] };
    case 'startswith':
      return { sql: `instr(${folded(column)}, ?) = 1`, params: [foldText(text)] };
    case 'contains':
      return { sql: `instr(${folded(column)}, ?) > 0`, params: [foldText(text)] };
    case 'notnull':
      return is('IS NOT NULL');
    case 'gt':
      return compare('>');
    case 'lt':
      return compare('<');
    case 'gte':
      return compare('>=');
    case 'lte':
      return compare('<=');
    case 'between': {
      const [from = '', to = from] = text.split('::');
      return parenthesised(join([compare('>=', from), compare('<=', to)], ' AND '));
    }
    case 'in': {
      // One parameter for all values, because SQLite limits both the depth of expressions and the number of parameters.
      const limits = splitValues(given).map((each) => toLimit(String(toScalar(each, type))));
      const values = `SELECT ${mark.replace('?', 'value')} FROM json_each(?)`;
      return { sql: `${own} IN (${values})`, params: [JSON.stringify(limits)] };
    }
    case 'is':
      return text === 'null' ? is('IS NULL') : is('IS ?', wanted);
    case 'isnot':
      return text === 'null' ? is('IS NOT NULL') : is('IS NOT ?', wanted);
    default:
      return compare('=');
  }
}

function toScalar(value: unknown, type: ColumnType): Scalar {
  if (type === 'INTEGER' && typeof value === 'boolean') return Number(value);
  const scalar = typeof value === 'number' ? value : String(value);
  return keepDigits(type === 'INTEGER' ? toFlag(scalar) : scalar, type);
}
