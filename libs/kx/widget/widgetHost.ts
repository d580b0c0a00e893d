/** Interface of a custom element for the widget behind it. */
export interface WidgetHost {
  readonly element: HTMLElement;
  /** Returns the element's property for an option of the widget. */
  getPropertyForAlias(option: string): string;
  /** Whether the element writes the option's value back to its bindings. An equal copy may then return from there. */
  isWriteback(option: string): boolean;
}
