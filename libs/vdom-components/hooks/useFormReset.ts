import type { RefObject } from 'preact';
import { useEffect, useState } from 'preact/hooks';

type Control = HTMLInputElement | HTMLTextAreaElement;

/** Draws a field again after the form around it was reset: the browser has emptied it, while its value stays. */
export function useFormReset(control: RefObject<Control | null>): void {
  const [, redraw] = useState({});
  useEffect(() => {
    const hear = ({ target }: Event) => {
      // The browser empties the fields once all have heard of it.
      if (target && target === control.current?.form) setTimeout(() => redraw({}));
    };
    document.addEventListener('reset', hear);
    return () => document.removeEventListener('reset', hear);
  }, [control]);
}
