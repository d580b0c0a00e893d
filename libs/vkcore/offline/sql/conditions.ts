import { foldText, type SqlValue } from 'platform';
import { groupConditions, isEmptyValue, type QueryCondition, type QuerySet } from '../../model/querySet.ts';
import { splitValues } from '../../model/restQuery.ts';
import { replaceDates } from '../../util/dates.ts';
import { toExactNumber } from '../../util/exactNumbers.ts';
import { isPhoneNumber, phoneSeparators, toSearchWords } from '../../util/searchText.ts';
import { quoteName, resourceOf } from '../db/names.ts';
import { type ColumnType, type IndexColumns, keepDigits, toFlag, toMoment } from './indexValues.ts';

/** Part of an SQL statement, with the values that it binds. */
export interface SqlPiece {
  readonly sql: string;
  readonly params: readonly SqlValue[];
}

export function join(pieces: readonly SqlPiece[], separator: string): SqlPiece {
  return { sql: pieces.map(({ sql }) => sql).join(separator), params: pieces.flatMap(({ params }) => params) };
}

const parenthesised = ({ sql, params }: SqlPiece): SqlPiece => ({ sql: `(${sql})`, params });

/** The attributes that a text search covers, by the name of their index table. */
export type IndexMap = ReadonlyMap<string, readonly string[]>;

/**
 * Returns SQL that does the same as `foldSearchedText`, or as `foldText`. ASCII texts without apostrophes don't need this
 * function: SQLite's own `upper` is many times faster.
 */
const foldedSql = (text: string, fold: 'fold_searched' | 'fold' = 'fold_searched') =>
  `CASE WHEN octet_length(${text}) = length(${text}) AND instr(${text}, '''') = 0 THEN upper(${text}) ELSE ${fold}(${text}) END`;

/**
 * Returns a subquery for the rows of an index table. In `where`, the table's alias is `i`. The column `text` contains
 * all searched attributes, with the record's name in the first line. Because of `LIMIT -1`, SQLite computes each text
 * once, not wherever it's used.
 */
export function searchedRows(table: string, attributes: readonly string[], sorted = 'NULL', where = 'TRUE'): string {
  const text = `concat(${attributes.map((name) => `i.${quoteName(name)}, char(10)`).join(', ')})`;
  const plain = `SELECT i.pri_key, ${sorted} AS sorted, ${text} AS text FROM ${quoteName(table)} i WHERE ${where} LIMIT -1`;
  return `(SELECT pri_key, sorted, ${foldedSql('text')} AS text FROM (${plain}) LIMIT -1)`;
}

const withoutSeparators = (sql: string) =>
  phoneSeparators.reduce((text, separator) => `replace(${text}, '${separator}', '')`, sql);

/** Condition that a text contains a word, which it binds. Phone numbers match with and without separators. */
const contains = (sql: string, word: string) => `instr(${isPhoneNumber(word) ? withoutSeparators(sql) : sql}, ?)`;

/** Condition that `text` contains all words. Binds each of them. */
export const matchesAll = (words: readonly string[]) =>
  words.map((word) => contains('text', word)).join(' AND ') || 'TRUE';

/**
 * Returns the condition that a record contains the text. The record's table must have the alias `o`. Without resources,
 * searches all index tables.
 */
export function buildTextCondition(indices: IndexMap, text: string, resources: readonly string[] = []): SqlPiece {
  const words = toSearchWords(text);
  const searched = [...indices].filter(([table]) => resources.length === 0 || resources.includes(resourceOf(table)));
  const alternatives = searched.map(([table, attributes]) => ({
    sql: `o.obj_type = ? AND o.pri_key IN
      (SELECT pri_key FROM ${searchedRows(table, attributes)} WHERE ${matchesAll(words)})`,
    params: [resourceOf(table), ...words],
  }));
  return alternatives.length > 0 ? parenthesised(join(alternatives, ' OR ')) : { sql: 'FALSE', params: [] };
}

interface ColumnCondition extends QueryCondition {
  readonly column: string;
  readonly type: ColumnType;
}

/**
 * Returns the condition for the rows of an index table, which must have the alias `i`. Undefined if the query has no
 * conditions on this table.
 */
export function buildCondition(query: QuerySet, columns: IndexColumns): SqlPiece | undefined {
  const conditions = [...query].flatMap(([name, condition]): readonly ColumnCondition[] => {
    const type = columns.get(name);
    return type && !isEmptyValue(condition.value) ? [{ ...condition, column: `i.${quoteName(name)}`, type }] : [];
  });
  if (conditions.length === 0) return undefined;
  const groups = groupConditions(conditions, toSearchWords).map((group) =>
    parenthesised(join(group.map(buildPredicate), ' OR ')),
  );
  return join(groups, ' AND ');
}

type Scalar = string | number;

const signs = new Map([
  ['gt', '>'],
  ['lt', '<'],
  ['gte', '>='],
  ['lte', '<='],
]);

/**
 * Returns the SQL for one condition on a column. `column` becomes part of the statement, so it must be quoted. Values
 * are always bound.
 */
function buildPredicate({ column, type, operator = '', value }: ColumnCondition): SqlPiece {
  const resolvedValue = replaceDates(value);
  const scalar = toScalar(resolvedValue, type);
  const text = String(scalar);
  const columnTest = (sql: string, ...params: readonly Scalar[]): SqlPiece => ({ sql: `${column} ${sql}`, params });
  // Times may be written in different time zones, so they are compared as points in time.
  const [operand, placeholder] = type === 'DATETIME' ? [`julianday(${column})`, 'julianday(?)'] : [column, '?'];
  const toLimit = (limit: string) => (type === 'DATETIME' ? toMoment(limit) : keepDigits(limit, type));
  const compare = (sign: string, limit = text): SqlPiece => ({
    sql: `${operand} ${sign} ${placeholder}`,
    params: [toLimit(limit)],
  });
  const equals = (sign: '=' | '<>'): SqlPiece => {
    if (type === 'DATETIME') return compare(sign);
    if (type === 'REAL') return columnTest(`${sign} ?`, keepDigits(toExactNumber(text), type));
    return { sql: `lower(${column}) ${sign} lower(?)`, params: [scalar] };
  };
  switch (operator.toLowerCase()) {
    case 'equals':
      return equals('=');
    case 'notequals': {
      const { sql, params } = equals('<>');
      return { sql: `(${sql} OR ${column} IS NULL)`, params };
    }
    case 'like':
      return { sql: `${foldedSql(column, 'fold')} LIKE ?`, params: [foldText(text)] };
    case 'startswith':
      return { sql: `instr(${foldedSql(column)}, ?) = 1`, params: [foldText(text)] };
    case 'contains':
      return { sql: contains(foldedSql(column), foldText(text)), params: [foldText(text)] };
    case 'notnull':
      return columnTest('IS NOT NULL');
    case 'between': {
      const [from = '', to = from] = text.split('::');
      return parenthesised(join([compare('>=', from), compare('<=', to)], ' AND '));
    }
    case 'in': {
      // One parameter for all values, because SQLite limits both the depth of expressions and the number of parameters.
      const limits = splitValues(resolvedValue).map((each) => toLimit(String(toScalar(each, type))));
      const values = `SELECT ${placeholder.replace('?', 'value')} FROM json_each(?)`;
      return { sql: `${operand} IN (${values})`, params: [JSON.stringify(limits)] };
    }
    case 'is':
      return text === 'null' ? columnTest('IS NULL') : columnTest('IS ?', scalar);
    case 'isnot':
      return text === 'null' ? columnTest('IS NOT NULL') : columnTest('IS NOT ?', scalar);
    default:
      return compare(signs.get(operator.toLowerCase()) ?? '=');
  }
}

function toScalar(value: unknown, type: ColumnType): Scalar {
  if (type === 'INTEGER' && typeof value === 'boolean') return Number(value);
  const scalar = typeof value === 'number' ? value : String(value);
  return keepDigits(type === 'INTEGER' ? toFlag(scalar) : scalar, type);
}
