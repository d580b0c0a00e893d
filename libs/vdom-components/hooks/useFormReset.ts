import type { RefObject } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { useLatest } from './useLatest.ts';

type Control = HTMLInputElement | HTMLTextAreaElement;

/**
 * Renders a field again after its form was reset: the browser has emptied the field, but its value hasn't changed. Also
 * calls `onReset`, for example to end a search.
 */
export function useFormReset(control: RefObject<Control | null>, onReset?: () => void): void {
  const [, redraw] = useState({});
  const latest = useLatest(onReset);
  useEffect(() => {
    const handleReset = (event: Event) => {
      if (!event.target || event.target !== control.current?.form) return;
      // The browser empties the fields only after all listeners have run, unless one of them cancels the reset.
      setTimeout(() => {
        if (event.defaultPrevented) return;
        latest.current?.();
        redraw({});
      });
    };
    document.addEventListener('reset', handleReset);
    return () => document.removeEventListener('reset', handleReset);
  }, [control, latest]);
}
