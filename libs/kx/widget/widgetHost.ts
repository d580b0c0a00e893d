/** The custom element that a widget stands behind, as the widget sees it. */
export interface WidgetHost {
  readonly element: HTMLElement;
  /** What the element calls an option of the widget. */
  getPropertyForAlias(option: string): string;
  /** Whether the element gives the option's value back to its bindings, so that an equal copy may come round. */
  isWriteback(option: string): boolean;
}
