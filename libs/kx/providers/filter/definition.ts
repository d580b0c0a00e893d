import type { ComparisonOperator } from './operators.ts';

export interface CollationOptions extends Omit<Intl.CollatorOptions, 'sensitivity'> {
  readonly sensitivity: 'base' | 'accent' | 'case' | 'variant';
}

export interface AttributeFilter {
  readonly op: ComparisonOperator;
  /** May be a path, such as "address.city"; "*" stands for any field at the top. */
  readonly attribute: string;
  readonly value: unknown;
  readonly collationOptions?: CollationOptions;
}

/** Compares each field of the value with the one at the same path of a row. */
export interface AttributeExpressionFilter {
  readonly op: ComparisonOperator;
  readonly attribute?: undefined;
  readonly value: object;
  readonly collationOptions?: CollationOptions;
}

export interface CompoundFilter {
  readonly op: '$and' | '$or';
  readonly criteria: readonly FilterCriterion[];
  /** For the attribute filters right inside, in place of their own. */
  readonly collationOptions?: CollationOptions;
}

/** For a field with a list of records: whether any of them satisfies the criterion. */
export interface NestedFilter {
  readonly op: '$exists';
  readonly attribute: string;
  readonly criterion: FilterDefinition;
}

/** Whether a text occurs in a row, in any writing of its letters. */
export interface TextFilter {
  readonly op?: undefined;
  readonly text: string;
}

export interface FilterOptions {
  /** The fields that a text filter searches; without them all fields at the top. */
  readonly textFilterAttributes?: readonly string[] | undefined;
}

export type FilterDefinition = FilterOptions &
  (AttributeFilter | AttributeExpressionFilter | CompoundFilter | NestedFilter | TextFilter);

/** A filter that is no more than its answer. */
export interface RowFilter {
  readonly op?: undefined;
  readonly text?: undefined;
  filter(row: unknown): boolean;
}

/** A definition that can be asked, as `FilterFactory` makes it. */
export type Filter = FilterDefinition & Pick<RowFilter, 'filter'>;

export type FilterCriterion = FilterDefinition | RowFilter;
