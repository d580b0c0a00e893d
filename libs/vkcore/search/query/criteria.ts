/** A condition on one search field. Which members carry its values depends on `op`. */
export interface FieldCriterion {
  readonly op: string | undefined;
  readonly attribute: string;
  readonly value?: unknown;
  /** With "$in". */
  readonly values?: readonly unknown[];
  /** With "$wi": from `value1` on, up to but without `value2`. */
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

/** The attribute that stands for how well a record matches. */
export const relevance = '_score';

export const isRelevance = (attribute: string): boolean => attribute.toLowerCase() === relevance;

export const isGroup = (criterion: Criterion): criterion is CriteriaGroup => 'criteria' in criterion;

/** The conditions that must all hold: the members of an "$and", else the criterion itself. */
export function getConditions(criterion: Criterion | undefined): readonly Criterion[] {
  if (!criterion) return [];
  return isGroup(criterion) && criterion.op !== '$or' ? criterion.criteria.flatMap(getConditions) : [criterion];
}
