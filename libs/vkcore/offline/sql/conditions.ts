import type { SqlValue } from 'platform';
import { isEmptyValue, type QueryCondition, type QuerySet } from '../../model/querySet.ts';
import { replaceDates } from '../../util/dates.ts';
import { quoteName, resourceOf } from '../db/names.ts';
import { type ColumnType, type IndexColumns, toFlag } from './indexValues.ts';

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

/** What a record `o` has to fulfil to be found by a text. Without resources, those of all tables are searched. */
export function buildTextCondition(indices: IndexMap, text: string, resources: readonly string[] = []): SqlPiece {
  const searched = [...indices].filter(([table]) => resources.length === 0 || resources.includes(resourceOf(table)));
  const alternatives = searched.map(([table, attributes]) => {
    const matches = attributes.map((name) => `${quoteName(name)} LIKE ?`).join(' OR ');
    return {
      sql: `o.obj_type = ? AND o.pri_key IN (SELECT pri_key FROM ${quoteName(table)} WHERE ${matches})`,
      params: [resourceOf(table), ...attributes.map(() => `%${text}%`)],
    };
  });
  return alternatives.length > 0 ? parenthesised(join(alternatives, ' OR ')) : { sql: 'FALSE', params: [] };
}

/** What the rows of an index table, called `i`, have to fulfil. Nothing when no condition is left. */
export function buildCondition(query: QuerySet, columns: IndexColumns): SqlPiece | undefined {
  // Each group is an alternative of several predicates; all groups have to hold.
  const groups: SqlPiece[][] = [];
  for (const [name, condition] of query) {
    const type = columns.get(name);
    if (!type || isEmptyValue(condition.value)) continue;
    const predicate = buildPredicate(`i.${quoteName(name)}`, type, condition);
    const last = groups.at(-1);
    if (last && condition.conjunction?.toLowerCase() === 'or') last.push(predicate);
    else groups.push([predicate]);
  }
  if (groups.length === 0) return undefined;
  const alternatives = groups.map((group) => parenthesised(join(group, ' OR ')));
  return join(alternatives, ' AND ');
}

type Scalar = string | number;

/** One condition on a column. Texts are equal whatever their case; `column` is part of the statement, values never are. */
function buildPredicate(column: string, type: ColumnType, { operator = '', value }: QueryCondition): SqlPiece {
  const wanted = toScalar(replaceDates(value), type);
  const text = String(wanted);
  const is = (sql: string, ...params: readonly Scalar[]): SqlPiece => ({ sql: `${column} ${sql}`, params });
  const compare = (sign: '=' | '<>'): SqlPiece =>
    type === 'REAL' ? is(`${sign} ?`, Number(wanted)) : { sql: `lower(${column}) ${sign} lower(?)`, params: [wanted] };
  switch (operator.toLowerCase()) {
    case 'equals':
      return compare('=');
    case 'notequals': {
      const { sql, params } = compare('<>');
      return { sql: `(${sql} OR ${column} IS NULL)`, params };
    }
    case 'like':
      return is('LIKE ?', text);
    case 'startswith':
      return is('LIKE ?', `${text}%`);
    case 'contains':
      return is('LIKE ?', `%${text}%`);
    case 'notnull':
      return is('IS NOT NULL');
    case 'gt':
      return is('> ?', text);
    case 'lt':
      return is('< ?', text);
    case 'gte':
      return is('>= ?', text);
    case 'lte':
      return is('<= ?', text);
    case 'between': {
      const [from = '', to = ''] = text.split('::');
      return is('BETWEEN ? AND ?', from, to);
    }
    case 'in': {
      const values = decode(text).split(',');
      return is(`IN (${values.map(() => '?').join(', ')})`, ...values);
    }
    case 'is':
      return text === 'null' ? is('IS NULL') : is('IS ?', wanted);
    case 'isnot':
      return text === 'null' ? is('IS NOT NULL') : is('IS NOT ?', wanted);
    default:
      return is('= ?', text);
  }
}

function toScalar(value: unknown, type: ColumnType): Scalar {
  if (type === 'INTEGER' && typeof value === 'boolean') return Number(value);
  const scalar = typeof value === 'number' ? value : String(value);
  return type === 'INTEGER' ? toFlag(scalar) : scalar;
}

/** A text that was not encoded may hold a "%" of its own. */
function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
