/** A condition on one search field. `op` determines which members contain its values. */
export interface FieldCriterion {
  readonly op: string | undefined;
  readonly attribute: string;
  readonly value?: unknown;
  /** For "$in". */
  readonly values?: readonly unknown[];
  /** For "$wi". The range includes `value1`, but not `value2`. */
  readonly value1?: unknown;
  readonly value2?: unknown;
  readonly distance?: number | undefined;
  readonly distanceUnit?: string | undefined;
  readonly latitude?: number | undefined;
  readonly longitude?: number | undefined;
}

export interface CriteriaGroup {
  readonly op: '$and' | '$or';
  readonly criteria: readonly Criterion[];
}

export type Criterion = FieldCriterion | CriteriaGroup;

export interface SortEntry {
  readonly attribute: string;
  /** "ascending" or "descending". */
  readonly direction?: string;
}

/** The attribute for sorting by relevance. */
export const relevance = '_score';

export const isRelevance = (attribute: string): boolean => attribute.toLowerCase() === relevance;

export const isGroup = (criterion: Criterion): criterion is CriteriaGroup => 'criteria' in criterion;

/** Returns the conditions that must all be met: the members of an "$and", or the criterion itself. */
export function getConditions(criterion: Criterion | undefined): readonly Criterion[] {
  if (!criterion) return [];
  return isGroup(criterion) && criterion.op !== '$or' ? criterion.criteria.flatMap(getConditions) : [criterion];
}
