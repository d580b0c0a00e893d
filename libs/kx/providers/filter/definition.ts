export type AttributeOperatorText =
  '$eq' | '$ne' | '$lt' | '$le' | '$gt' | '$ge' | '$sw' | '$ew' | '$co' | '$pr' | '$regex';

export interface CollationOptions extends Omit<Intl.CollatorOptions, 'sensitivity'> {
  readonly sensitivity: 'base' | 'accent' | 'case' | 'variant';
}

export interface AttributeFilter {
  readonly op: AttributeOperatorText;
  /** May be a path, such as "address.city". */
  readonly attribute: string;
  readonly value: unknown;
  readonly collationOptions?: CollationOptions;
}

/** Compares each field of the value with the one at the same path of a row. */
export interface AttributeExpressionFilter {
  readonly op: AttributeOperatorText;
  readonly attribute?: undefined;
  readonly value: object;
  readonly collationOptions?: CollationOptions;
}

export interface CompoundFilter {
  readonly op: '$and' | '$or';
  readonly criteria: readonly FilterCriterion[];
  /** For the attribute filters right inside. */
  readonly collationOptions?: CollationOptions;
}

/** For a field with a list of records: whether any of them satisfies the criterion. */
export interface NestedFilter {
  readonly op: '$exists';
  readonly attribute: string;
  readonly criterion: FilterDefinition;
}

/** Whether a text occurs in a row. */
export interface TextFilter {
  readonly text: string;
}

export type FilterDefinition = AttributeFilter | AttributeExpressionFilter | CompoundFilter | NestedFilter | TextFilter;

/** A filter that is ready to be asked, as `FilterFactory` makes it. */
export interface RowFilter {
  filter(row: unknown): boolean;
}

export type FilterCriterion = FilterDefinition | RowFilter;
