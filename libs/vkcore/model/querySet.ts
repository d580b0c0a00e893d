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

/**
 * Conditions that have to hold, each an alternative of several. A text that is looked for in one attribute "or" another is
 * looked for word by word, in any order, as the search service does.
 */
export function splitSearches<Condition extends Pick<QueryCondition, 'operator' | 'value'>>(
  groups: readonly (readonly Condition[])[],
): readonly (readonly Condition[])[] {
  return groups.flatMap((group) => {
    const text = group[0]?.value;
    const isSearch = group.every(({ operator, value }) => operator?.toLowerCase() === 'contains' && value === text);
    const words = isSearch ? String(text).split(/\s+/).filter(Boolean) : [];
    return words.length > 1 ? words.map((value) => group.map((condition) => ({ ...condition, value }))) : [group];
  });
}
