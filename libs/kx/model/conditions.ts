import { isPlainRecord } from '../kernel/plainRecord.ts';
import type { Attributes } from './persistence.ts';

type Comparator = (model: unknown, attribute: string, value: unknown) => unknown;

/** A comparison in the place of a value that must be equal. */
export interface ComplexValue {
  /** Text for the server, a function for what is held here. */
  readonly comparator: string | Comparator;
  readonly value: unknown;
}

export const IsComplexValue = (value: unknown): value is ComplexValue =>
  isPlainRecord(value) && 'comparator' in value && 'value' in value;

const listOf = (condition: unknown): readonly unknown[] => (Array.isArray(condition) ? condition : [condition]);

interface Subject {
  readonly attributes: Attributes;
}

function toTest(name: string, condition: unknown): (model: Subject) => boolean {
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

/** Returns whether a model has the attributes, each with the value or all the values asked for. */
export function compileCriteria(criteria: Attributes): (model: Subject) => boolean {
  const tests = Object.entries(criteria).flatMap(([name, condition]) => {
    const conditions = listOf(condition).map((one) => toTest(name, one));
    return conditions.length > 0 ? conditions : [({ attributes }: Subject) => name in attributes];
  });
  return (model) => tests.every((test) => test(model));
}

export const _hasAttrs = (model: Subject, criteria: Attributes): boolean => compileCriteria(criteria)(model);

function toText(name: string, condition: unknown): string {
  const { comparator, value } = IsComplexValue(condition) ? condition : { comparator: '=', value: condition };
  const operator = typeof comparator === 'function' ? comparator(null, name, value) : comparator;
  return `${encodeURIComponent(name)}${operator}${encodeURIComponent(String(value))}`;
}

/** "status=open+amount>100" for the server. Several records of criteria are joined by a comma. */
export function _getQueryString(criteria: Attributes | readonly Attributes[] | undefined): string {
  return listOf(criteria ?? [])
    .map((record) =>
      Object.entries(isPlainRecord(record) ? record : {})
        .flatMap(([name, condition]) => listOf(condition).map((one) => toText(name, one)))
        .join('+'),
    )
    .join(',');
}
