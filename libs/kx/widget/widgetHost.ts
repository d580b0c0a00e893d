/** Interface of a custom element for the widget behind it. */
export interface WidgetHost {
  readonly element: HTMLElement;
  /** Returns the element's property for an option of the widget. */
  getPropertyForAlias(option: string): string;
  /** Whether the element writes the option's value back to its bindings. The bindings may then return an equal copy. */
  isWriteback(option: string): boolean;
}
