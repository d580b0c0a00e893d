import { useEffect } from 'preact/hooks';
import { useLatest } from '../hooks/useLatest.ts';
import type { ElementRef } from '../hooks/useOutsideClick.ts';

/** Tells when the focus goes to another place than these, such as by the keys of a phone that lead from field to field. */
export function useOutsideFocus(isWatching: boolean, insides: readonly ElementRef[], leave: () => void): void {
  const latest = useLatest({ insides, leave });
  useEffect(() => {
    if (!isWatching) return;
    const hear = ({ target }: FocusEvent) => {
      const { insides, leave } = latest.current;
      if (target instanceof Node && !insides.some(({ current }) => current?.contains(target))) leave();
    };
    document.addEventListener('focusin', hear);
    return () => document.removeEventListener('focusin', hear);
  }, [isWatching, latest]);
}
