import { isNumeral } from '../util/exactNumbers.ts';
import { type Attribute, holdsNumbers } from './attribute.ts';
import { groupConditions, type QueryCondition, type QuerySet } from './querySet.ts';
import type { ResourceTypeDefinition } from './resourceTypeDefinition.ts';

const comparisons: Readonly<Record<string, string>> = { gt: '>', lt: '<', gte: '>=', lte: '<=' };

interface NamedCondition extends QueryCondition {
  readonly name: string;
}

/**
 * Formats conditions for the server's "q" parameter: Name LIKE 'Ac%' and (Status='OPEN' or Amount>=100). They must find
 * the same records as in the local database, or records would disappear from a list when the server responds.
 * Therefore, consecutive "or" conditions form a group with the condition before them, and a missing value differs from
 * every value.
 */
export function toRestQuery(set: QuerySet, attributes: ReadonlyMap<string, Attribute>): string {
  const conditions = [...set].map(([name, condition]) => ({ ...condition, name }));
  return groupConditions(conditions)
    .map((group) => group.map((condition) => toCondition(condition, attributes.get(condition.name)?.type)))
    .map((texts) => (texts.length > 1 ? `(${texts.join(' or ')})` : texts[0]))
    .join(' and ');
}

function toCondition({ name, operator = 'equals', value }: NamedCondition, type: string | undefined): string {
  // Some servers distinguish upper and lower case in patterns.
  const toPatternCondition = (pattern: string) =>
    type === 'string' ? `lower(${name}) LIKE ${quote(pattern.toLowerCase())}` : `${name} LIKE ${quote(pattern)}`;
  const lowerCaseOperator = operator.toLowerCase();
  const text = String(value);
  const literal = (part: string) => toLiteral(part, type);
  const toNotEqual = () => `(${name}!=${literal(text)} or ${name} IS NULL)`;
  switch (lowerCaseOperator) {
    case 'notequals':
      return toNotEqual();
    case 'like':
      return toPatternCondition(text);
    case 'startswith':
      return toPatternCondition(`${text}%`);
    case 'contains':
      return toPatternCondition(`%${text}%`);
    case 'notnull':
      return `${name} IS NOT NULL`;
    case 'is':
      return text === 'null' ? `${name} IS NULL` : `${name}=${literal(text)}`;
    case 'isnot':
      return text === 'null' ? `${name} IS NOT NULL` : toNotEqual();
    case 'between': {
      const [from = '', to = from] = text.split('::');
      return `${name} BETWEEN ${literal(from)} AND ${literal(to)}`;
    }
    case 'in':
      return `${name} IN (${splitValues(value).map(literal).join(',')})`;
    default:
      return `${name}${comparisons[lowerCaseOperator] ?? '='}${literal(text)}`;
  }
}

/** Returns the condition that only the record with this key matches. */
export function toKeyCondition(
  { primaryKey, attributes }: Pick<ResourceTypeDefinition, 'primaryKey' | 'attributes'>,
  key: unknown,
): string {
  return `${primaryKey}=${toLiteral(String(key), attributes.get(primaryKey)?.type)}`;
}

/** If the type is unknown, digits are treated as a number, since most keys are numbers. */
function toLiteral(text: string, type = 'number'): string {
  if (type === 'boolean' && /^(?:true|false)$/i.test(text)) return text.toLowerCase();
  return holdsNumbers(type) && isNumeral(text) ? text : quote(text);
}

function quote(text: string): string {
  return `'${text.replaceAll("'", "''")}'`;
}

/** Formats the value of a finder's variable for a URL. Texts are quoted, except plain words. */
export function toFinderValue(value: unknown): string {
  const text = String(value);
  return encodeURIComponent(/^[A-Za-z0-9]*$/.test(text) ? text : JSON.stringify(text));
}

/** Returns the values of an "in" condition, which can be a list or a text separated by commas. */
export const splitValues = (value: unknown): readonly string[] =>
  Array.isArray(value) ? value.map(String) : decode(String(value)).split(',');

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text; // A plain text that contains a percent sign.
  }
}
