import type { RefObject } from 'preact';
import { useEffect, useState } from 'preact/hooks';

type Control = HTMLInputElement | HTMLTextAreaElement;

/** Renders a field again after its form was reset: the browser has emptied the field, but its value hasn't changed. */
export function useFormReset(control: RefObject<Control | null>): void {
  const [, redraw] = useState({});
  useEffect(() => {
    const handleReset = ({ target }: Event) => {
      // The browser empties the fields only after all listeners have run.
      if (target && target === control.current?.form) setTimeout(() => redraw({}));
    };
    document.addEventListener('reset', handleReset);
    return () => document.removeEventListener('reset', handleReset);
  }, [control]);
}
