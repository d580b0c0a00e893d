/** One condition on an attribute. */
export interface QueryCondition {
  readonly operator: string | undefined;
  readonly value: unknown;
  /** How it is joined to what precedes it: "and" when there is none. */
  readonly conjunction: string | undefined;
}

/** Conditions by attribute name, in the order in which they are joined. */
export type QuerySet = Map<string, QueryCondition>;

/** Conditions without a value are no conditions. The number 0 is a value. */
export function isEmptyValue(value: unknown): boolean {
  return value === undefined || value === null || value === '' || value === false;
}
