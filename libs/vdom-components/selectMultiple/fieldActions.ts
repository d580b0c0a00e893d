import type { ListViewHandle } from '../collection/listView/listView.tsx';

interface Parts {
  readonly input: { readonly current: HTMLInputElement | null };
  readonly dropdown: { readonly current: HTMLElement | null };
  readonly rows: { readonly current: ListViewHandle | null };
  readonly list: { readonly isOpen: boolean; open(): void; close(): void };
  /** The keyboard that a phone shows for the text. */
  readonly inputMode: string | undefined;
}

/** What presses and keys do in a field with a list: where the focus goes, and when the list opens and closes. */
export function getFieldActions({ input, dropdown, rows, list, inputMode }: Parts) {
  /** The keyboard of a phone would take the room that the list needs. It comes when the user taps the text. */
  const focusQuietly = () => {
    const { current: element } = input;
    if (!element || element === document.activeElement) return;
    element.inputMode = 'none';
    element.focus({ preventScroll: true });
  };

  const dismiss = (event?: KeyboardEvent | MouseEvent) => {
    if (dropdown.current?.contains(document.activeElement)) focusQuietly();
    if (event instanceof KeyboardEvent && event.key === 'Escape') {
      // It closes the list, and not the dialog around the field too.
      event.preventDefault();
      event.stopPropagation();
    }
    list.close();
  };

  return {
    dismiss,
    allowKeyboard() {
      if (input.current) input.current.inputMode = inputMode ?? '';
    },
    openByPress() {
      list.open();
      // Whatever is pressed can be seen already.
      input.current?.focus({ preventScroll: true });
    },
    toggle() {
      focusQuietly();
      if (list.isOpen) list.close();
      else list.open();
    },
    handleKey(event: KeyboardEvent) {
      const { key, isComposing } = event;
      if (isComposing) return;
      if (key === 'ArrowDown' || key === 'ArrowUp' || key === 'Enter') {
        event.preventDefault();
        if (list.isOpen) rows.current?.focus();
        else list.open();
      } else if (list.isOpen && (key === 'Escape' || key === 'Tab')) {
        dismiss(event);
      }
    },
    /** Users who go on typing in the list mean the text. */
    handleKeyInList({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) {
      const isText = (key.length === 1 && key !== ' ') || key === 'Backspace';
      if (isText && !ctrlKey && !metaKey && !altKey) input.current?.focus({ preventScroll: true });
    },
  };
}
