/** Who set a property: the page around the element, or the component behind it. */
export type UpdatedFrom = 'external' | 'internal';

export interface SubpropertyChange {
  /** From the element's property to the value inside it that was set. */
  readonly path: string;
  readonly value: unknown;
  readonly previousValue: unknown;
}

/** The detail of the event that tells of a new value of a property. */
export interface PropertyChange {
  readonly subproperty?: SubpropertyChange;
  readonly value: unknown;
  readonly previousValue: unknown;
  readonly updatedFrom: UpdatedFrom;
}
