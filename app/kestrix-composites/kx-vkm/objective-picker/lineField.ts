/** Text field with one line, and the button that it replaces while it's open. */
interface LineField {
  readonly text: string;
  /** Must be called while handling a tap, or phones don't show their keyboard. */
  open(text: string): void;
  clear(): void;
  focusButton(): void;
}

/** Returns the field in the row that contains the target. */
export function fieldAt(target: EventTarget | null): LineField {
  const row = target instanceof Element ? target.closest('.objective-row') : null;
  const input = row?.querySelector('input');
  const button = row?.querySelector<HTMLElement>('.vkm-button-holder');
  if (!input || !button) throw new Error('The objective has no text field');
  return {
    text: input.value,
    open(text) {
      input.value = text;
      input.focus();
    },
    clear() {
      input.value = '';
    },
    focusButton: () => button.focus({ preventScroll: true }),
  };
}

/** Ignores the Enter key that confirms a word in an input method. */
export const isEnter = (event: Event): boolean =>
  event instanceof KeyboardEvent && event.key === 'Enter' && !event.isComposing;

/** Whether the focus has left a field and its delete button. Switching to another app doesn't count. */
export function hasLeftField(event: Event): boolean {
  if (!(event instanceof FocusEvent) || !(event.currentTarget instanceof Element)) return false;
  const next = event.relatedTarget instanceof Element ? event.relatedTarget : document.activeElement;
  return !event.currentTarget.contains(next);
}

/**
 * Handles "mousedown" on a delete button. Some browsers don't focus buttons, so the tap would count as leaving the
 * field.
 */
export const keepFocus = (event: Event): void => event.preventDefault();
