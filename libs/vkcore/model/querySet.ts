import { splitSearchText } from '../util/searchText.ts';

/** A condition on an attribute. */
export interface QueryCondition {
  readonly operator: string | undefined;
  readonly value: unknown;
  /** How the condition is joined to the previous ones. Undefined means "and". */
  readonly conjunction: string | undefined;
}

/** Conditions by attribute name, in the order in which they are joined. */
export type QuerySet = Map<string, QueryCondition>;

/** Conditions without a value are ignored. The number 0 is a value. */
export function isEmptyValue(value: unknown): boolean {
  return value === undefined || value === null || value === '' || value === false;
}

/**
 * Splits text searches into words, which can match in any order, as in the search service. Each group contains
 * alternatives, and all groups must match. A group is a text search if it looks for the same text in several
 * attributes. A single attribute must contain the text as it is.
 */
function splitSearches<Condition extends Pick<QueryCondition, 'operator' | 'value'>>(
  groups: readonly (readonly Condition[])[],
  toWords: (text: string) => readonly string[],
): readonly (readonly Condition[])[] {
  return groups.flatMap((group) => {
    const text = group[0]?.value;
    const isSearch =
      group.length > 1 &&
      group.every(({ operator, value }) => operator?.toLowerCase() === 'contains' && value === text);
    const words = isSearch ? toWords(String(text)) : [];
    return words.length > 0 ? words.map((value) => group.map((condition) => ({ ...condition, value }))) : [group];
  });
}

/**
 * Returns groups of alternatives. All groups must match. Consecutive "or" conditions belong to the one before them.
 * `toWords` splits the text of searches.
 */
export function groupConditions<Condition extends QueryCondition>(
  conditions: readonly Condition[],
  toWords = splitSearchText,
): readonly (readonly Condition[])[] {
  const groups: Condition[][] = [];
  for (const condition of conditions) {
    const lastGroup = groups.at(-1);
    if (lastGroup && condition.conjunction?.toLowerCase() === 'or') lastGroup.push(condition);
    else groups.push([condition]);
  }
  return splitSearches(groups, toWords);
}
