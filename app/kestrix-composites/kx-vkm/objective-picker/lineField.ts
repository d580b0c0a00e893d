/** A field for one line of text, and the button in whose place it opens. */
interface LineField {
  readonly text: string;
  /** Call it within the tap, or a phone keeps its keyboard down. */
  open(text: string): void;
  clear(): void;
  focusButton(): void;
}

/** The field of the row in which the target lies. */
export function fieldAt(target: EventTarget | null): LineField {
  const row = target instanceof Element ? target.closest('.objective-row') : null;
  const input = row?.querySelector('input');
  const button = row?.querySelector<HTMLElement>('.vkm-button-holder');
  if (!input || !button) throw new Error('An objective has no field');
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

/** Not the Enter that picks a word which is being composed. */
export const isEnter = (event: Event): boolean =>
  event instanceof KeyboardEvent && event.key === 'Enter' && !event.isComposing;

/** The focus has left a field and its delete button. A look into another app does not count. */
export function isLeft(event: Event): boolean {
  if (!(event instanceof FocusEvent) || !(event.currentTarget instanceof Element)) return false;
  const next = event.relatedTarget instanceof Element ? event.relatedTarget : document.activeElement;
  return !event.currentTarget.contains(next);
}

/** For "mousedown" on a delete button. Some browsers give buttons no focus, and the field would count as left. */
export const keepFocus = (event: Event): void => event.preventDefault();
