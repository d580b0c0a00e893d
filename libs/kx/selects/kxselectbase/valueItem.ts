/** A row that is chosen, or can be chosen. */
export interface ValueItem {
  readonly key: unknown;
  readonly data: unknown;
  readonly metadata: unknown;
}

/** Means that no row is chosen. */
export const placeholderItem: ValueItem = Object.freeze({ key: null, data: null, metadata: null });

export const isPlaceholder = (value: unknown): boolean => value === null || value === undefined;
