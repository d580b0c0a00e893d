/** A record's or a child item's values by attribute name, with its child collections among them. */
export type RecordValues = Record<string, unknown>;

export interface ChildCollection {
  items: RecordValues[];
  count?: number;
  hasMore?: boolean;
  limit?: number;
  offset?: number;
  /** Only some values of one item, as a search finds them beside their record. */
  isExcerpt?: boolean;
}

export function isChildCollection(value: unknown): value is ChildCollection {
  return typeof value === 'object' && value !== null && Array.isArray((value as Partial<ChildCollection>).items);
}

/** Parameter values of a query, by the parameter's id. */
export type QueryValues = Readonly<Record<string, unknown>>;
