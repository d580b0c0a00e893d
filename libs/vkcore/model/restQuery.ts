import { isNumeral } from '../util/exactNumbers.ts';
import { type Attribute, holdsNumbers } from './attribute.ts';
import { type QueryCondition, type QuerySet, splitSearches } from './querySet.ts';
import type { ResourceTypeDefinition } from './resourceTypeDefinition.ts';

const comparisons: Readonly<Record<string, string>> = { gt: '>', lt: '<', gte: '>=', lte: '<=' };

interface NamedCondition extends QueryCondition {
  readonly name: string;
}

/**
 * Conditions as the server's "q" parameter has them: Name LIKE 'Ac%' and (Status='OPEN' or Amount>=100). They must find
 * what the local database finds by the same ones, or records would vanish from a list as soon as the server answers. So a
 * run of "or" forms one group with the condition before it, and what has no value differs from every value.
 */
export function toRestQuery(set: QuerySet, attributes: ReadonlyMap<string, Attribute>): string {
  const groups: NamedCondition[][] = [];
  for (const [name, condition] of set) {
    const last = groups.at(-1);
    if (last && condition.conjunction?.toLowerCase() === 'or') last.push({ ...condition, name });
    else groups.push([{ ...condition, name }]);
  }
  return splitSearches(groups)
    .map((group) => group.map((condition) => toCondition(condition, attributes.get(condition.name)?.type)))
    .map((texts) => (texts.length > 1 ? `(${texts.join(' or ')})` : texts[0]))
    .join(' and ');
}

function toCondition({ name, operator = 'equals', value }: NamedCondition, type: string | undefined): string {
  const kind = operator.toLowerCase();
  const text = String(value);
  const literal = (part: string) => toLiteral(part, type);
  const differs = () => `(${name}!=${literal(text)} or ${name} IS NULL)`;
  switch (kind) {
    case 'notequals':
      return differs();
    case 'like':
      return `${name} LIKE ${quote(text)}`;
    case 'startswith':
      return `${name} LIKE ${quote(`${text}%`)}`;
    case 'contains':
      return `${name} LIKE ${quote(`%${text}%`)}`;
    case 'notnull':
      return `${name} IS NOT NULL`;
    case 'is':
      return text === 'null' ? `${name} IS NULL` : `${name}=${literal(text)}`;
    case 'isnot':
      return text === 'null' ? `${name} IS NOT NULL` : differs();
    case 'between': {
      const [from = '', to = from] = text.split('::');
      return `${name} BETWEEN ${literal(from)} AND ${literal(to)}`;
    }
    case 'in':
      return `${name} IN (${splitValues(value).map(literal).join(',')})`;
    default:
      return `${name}${comparisons[kind] ?? '='}${literal(text)}`;
  }
}

/** The condition that one record of the type meets: the one with this key. */
export function toKeyCondition(
  { primaryKey, attributes }: Pick<ResourceTypeDefinition, 'primaryKey' | 'attributes'>,
  key: unknown,
): string {
  return `${primaryKey}=${toLiteral(String(key), attributes.get(primaryKey)?.type)}`;
}

/** Where the type is unknown, digits are taken for a number: most keys are. */
function toLiteral(text: string, type = 'number'): string {
  return holdsNumbers(type) && isNumeral(text) ? text : quote(text);
}

function quote(text: string): string {
  return `'${text.replaceAll("'", "''")}'`;
}

/** A value of a finder's variable, for an address. Texts stand in quotes, but for plain words. */
export function toFinderValue(value: unknown): string {
  const text = String(value);
  return encodeURIComponent(/^[A-Za-z0-9]*$/.test(text) ? text : JSON.stringify(text));
}

/** The values of a condition with the operator "in": a list, or a text in which commas separate them. */
export const splitValues = (value: unknown): readonly string[] =>
  Array.isArray(value) ? value.map(String) : decode(String(value)).split(',');

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text; // a plain text with a percent sign in it
  }
}
