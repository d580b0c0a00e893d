import { forwardTab } from '../utils/forwardTab.ts';
import { isForInputMethod } from '../utils/isForInputMethod.ts';
import { isTextKey } from '../utils/isTextKey.ts';

interface Parts {
  readonly input: { readonly current: HTMLInputElement | null };
  readonly dropdown: { readonly current: HTMLElement | null };
  /** Moves the focus to the rows, as soon as those for the typed text have arrived. */
  readonly moveToRows: (step: 1 | -1) => void;
  readonly list: {
    readonly isOpen: boolean;
    open(): void;
    close(): void;
    /** Like `close`, but still chooses what the user has confirmed. */
    leave(): void;
  };
  /** Chooses the row that matches the search text. Returns false if there is none, or several. */
  readonly chooseMatch: () => boolean;
  /** Whether the next letters begin a new search, because the user has chosen a row. */
  readonly isSearchOver: () => boolean;
  /** Type of the on-screen keyboard. */
  readonly inputMode: string | undefined;
}

/**
 * Returns the actions for clicks and keys in a field with a list: where the focus moves, and when the list opens and
 * closes.
 */
export function getFieldActions({ input, dropdown, moveToRows, list, chooseMatch, isSearchOver, inputMode }: Parts) {
  /**
   * Moves the focus to the field without opening the on-screen keyboard, which would take up the room for the list. The
   * keyboard opens when the user taps the text.
   */
  const focusWithoutKeyboard = () => {
    const { current: element } = input;
    if (!element || element === document.activeElement) return;
    element.inputMode = 'none';
    element.focus({ preventScroll: true });
  };

  const dismiss = (event?: KeyboardEvent | MouseEvent) => {
    const isInList = dropdown.current?.contains(document.activeElement);
    if (isInList) focusWithoutKeyboard();
    if (event instanceof KeyboardEvent && event.key === 'Escape') {
      // Escape closes only the list, not the dialog around the field.
      event.preventDefault();
      event.stopPropagation();
      list.close();
    } else list.leave();
    if (isInList && input.current && event instanceof KeyboardEvent && event.key === 'Tab')
      forwardTab(event, input.current);
  };

  return {
    dismiss,
    focusWithoutKeyboard,
    allowKeyboard() {
      if (input.current) input.current.inputMode = inputMode ?? '';
    },
    openByPress() {
      // Focusing changes the layout, so it has to come before `open` measures it. The user has just clicked the field,
      // so it's already visible.
      input.current?.focus({ preventScroll: true });
      list.open();
    },
    toggle() {
      focusWithoutKeyboard();
      if (list.isOpen) list.close();
      else list.open();
    },
    handleKey(event: KeyboardEvent) {
      const { key } = event;
      if (isForInputMethod(event)) return;
      if (key === 'ArrowDown' || key === 'ArrowUp' || key === 'Enter') {
        event.preventDefault();
        if (!list.isOpen) list.open();
        else if (key !== 'Enter' || !chooseMatch()) moveToRows(key === 'ArrowUp' ? -1 : 1);
      } else if (list.isOpen && (key === 'Escape' || key === 'Tab')) {
        // Without this, a typed name would be lost. After a choice, the user may have deselected its row again.
        if (key === 'Tab' && !isSearchOver()) chooseMatch();
        dismiss(event);
      }
    },
    /** Typing in the list continues the text in the field, or replaces it after a choice. */
    handleKeyInList(event: KeyboardEvent) {
      if (!isTextKey(event)) return;
      input.current?.focus({ preventScroll: true });
      if (isSearchOver()) input.current?.select();
    },
  };
}
