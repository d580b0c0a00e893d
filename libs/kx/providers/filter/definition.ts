import type { ComparisonOperator } from './operators.ts';

export interface CollationOptions extends Omit<Intl.CollatorOptions, 'sensitivity'> {
  readonly sensitivity: 'base' | 'accent' | 'case' | 'variant';
}

export interface AttributeFilter {
  readonly op: ComparisonOperator;
  /** Can be a path, such as "address.city". "*" means any top-level field. */
  readonly attribute: string;
  readonly value: unknown;
  readonly collationOptions?: CollationOptions;
}

/** Compares each field in `value` with the field at the same path of a row. */
export interface AttributeExpressionFilter {
  readonly op: ComparisonOperator;
  readonly attribute?: undefined;
  readonly value: object;
  readonly collationOptions?: CollationOptions;
}

export interface CompoundFilter {
  readonly op: '$and' | '$or';
  readonly criteria: readonly FilterCriterion[];
  /** Replaces the collation of the attribute filters directly inside. */
  readonly collationOptions?: CollationOptions;
}

/** Filter for a field with a list of records, of which at least one has to satisfy the criterion. */
export interface NestedFilter {
  readonly op: '$exists';
  readonly attribute: string;
  readonly criterion: FilterDefinition;
}

/** Finds rows that contain a text, regardless of case. */
export interface TextFilter {
  readonly op?: undefined;
  readonly text: string;
}

export interface FilterOptions {
  /** Fields that a text filter searches. By default, these are all top-level fields. */
  readonly textFilterAttributes?: readonly string[] | undefined;
}

export type FilterDefinition = FilterOptions &
  (AttributeFilter | AttributeExpressionFilter | CompoundFilter | NestedFilter | TextFilter);

/** Filter that only consists of a function. */
export interface RowFilter {
  readonly op?: undefined;
  readonly text?: undefined;
  filter(row: unknown): boolean;
}

/** Filter definition with a function that tests rows, as created by `FilterFactory`. */
export type Filter = FilterDefinition & Pick<RowFilter, 'filter'>;

export type FilterCriterion = FilterDefinition | RowFilter;
