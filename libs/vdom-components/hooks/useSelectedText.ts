import type { RefObject } from 'preact';
import { useLayoutEffect } from 'preact/hooks';

type Control = HTMLInputElement | HTMLTextAreaElement;

function isTextSelected(control: Control | null): boolean {
  if (!control || control !== document.activeElement || control.value === '') return false;
  return control.selectionStart === 0 && control.selectionEnd === control.value.length;
}

/**
 * Selects the text of a field again if it changes while it's selected. After pressing Tab, users type over the old text.
 */
export function useSelectedText(control: RefObject<Control | null>, text: string): void {
  const wasSelected = isTextSelected(control.current);
  useLayoutEffect(() => {
    if (wasSelected) control.current?.select();
  }, [text]);
}
