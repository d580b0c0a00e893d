import { isPlainRecord } from '../kernel/plainRecord.ts';
import type { Attributes } from './persistence.ts';

type Comparator = (model: unknown, attribute: string, value: unknown) => unknown;

/** Comparison to use instead of a test for equality. */
export interface ComplexValue {
  /** Operator for searches on the server. Local searches need a function. */
  readonly comparator: string | Comparator;
  readonly value: unknown;
}

export const IsComplexValue = (value: unknown): value is ComplexValue =>
  isPlainRecord(value) && 'comparator' in value && 'value' in value;

const listOf = (condition: unknown): readonly unknown[] => (Array.isArray(condition) ? condition : [condition]);

interface WithAttributes {
  readonly attributes: Attributes;
}

function compileCondition(name: string, condition: unknown): (model: WithAttributes) => boolean {
  if (!IsComplexValue(condition)) {
    return ({ attributes }) => attributes[name] === condition && (condition !== undefined || name in attributes);
  }
  const { comparator, value } = condition;
  if (typeof comparator === 'function') {
    return (model) => name in model.attributes && comparator(model, name, value) === true;
  }
  return () => {
    throw new Error('String comparator invalid for local where/findWhere');
  };
}

/** Returns a test whether a model has all these attributes, each with the required value or values. */
export function compileCriteria(criteria: Attributes): (model: WithAttributes) => boolean {
  const tests = Object.entries(criteria).flatMap(([name, condition]) => {
    const conditions = listOf(condition).map((one) => compileCondition(name, one));
    return conditions.length > 0 ? conditions : [({ attributes }: WithAttributes) => name in attributes];
  });
  return (model) => tests.every((test) => test(model));
}

export const _hasAttrs = (model: WithAttributes, criteria: Attributes): boolean => compileCriteria(criteria)(model);

function toText(name: string, condition: unknown): string {
  const { comparator, value } = IsComplexValue(condition) ? condition : { comparator: '=', value: condition };
  const operator = typeof comparator === 'function' ? comparator(null, name, value) : comparator;
  return `${encodeURIComponent(name)}${operator}${encodeURIComponent(String(value))}`;
}

/**
 * Returns a condition for the server, such as "status=open+amount>100". Several records of criteria are separated by
 * commas.
 */
export function _getQueryString(criteria: Attributes | readonly Attributes[] | undefined): string {
  return listOf(criteria ?? [])
    .map((record) =>
      Object.entries(isPlainRecord(record) ? record : {})
        .flatMap(([name, condition]) => listOf(condition).map((one) => toText(name, one)))
        .join('+'),
    )
    .join(',');
}
