/**
 * Call this after the Tab key has returned the focus from a popup to its field. Lets tables, lists and dialogs around
 * the field handle the key as if the user had pressed it there.
 */
export function forwardTab(event: KeyboardEvent, field: Element): void {
  if (!field.dispatchEvent(new KeyboardEvent(event.type, event))) event.preventDefault();
}
