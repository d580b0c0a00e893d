/** Source of a change: the page around the element, or the component behind it. */
export type UpdatedFrom = 'external' | 'internal';

export interface SubpropertyChange {
  /** Path from the element's property to the changed value inside it. */
  readonly path: string;
  readonly value: unknown;
  readonly previousValue: unknown;
}

/** Detail of the event that reports a new value of a property. */
export interface PropertyChange {
  readonly subproperty?: SubpropertyChange;
  readonly value: unknown;
  readonly previousValue: unknown;
  readonly updatedFrom: UpdatedFrom;
}
