/** A row as what was chosen, or can be. */
export interface ValueItem {
  readonly key: unknown;
  readonly data: unknown;
  readonly metadata: unknown;
}

/** Stands for nothing chosen. */
export const placeholderItem: ValueItem = Object.freeze({ key: null, data: null, metadata: null });

export const isPlaceholder = (value: unknown): boolean => value === null || value === undefined;
