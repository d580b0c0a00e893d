import type { RefObject } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { useLatest } from './useLatest.ts';

type Control = HTMLInputElement | HTMLTextAreaElement;

/**
 * Renders a field again after its form was reset: the browser has emptied the field, but its value hasn't changed.
 * `onReset` can end a search.
 */
export function useFormReset(control: RefObject<Control | null>, onReset?: () => void): void {
  const [, redraw] = useState({});
  const latest = useLatest(onReset);
  useEffect(() => {
    const handleReset = ({ target }: Event) => {
      // The browser empties the fields only after all listeners have run.
      if (!target || target !== control.current?.form) return;
      setTimeout(() => {
        latest.current?.();
        redraw({});
      });
    };
    document.addEventListener('reset', handleReset);
    return () => document.removeEventListener('reset', handleReset);
  }, [control, latest]);
}
