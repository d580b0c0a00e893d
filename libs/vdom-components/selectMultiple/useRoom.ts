import type { RefObject } from 'preact';
import { useLayoutEffect, useState } from 'preact/hooks';
import { findRoom, type Room } from './room.ts';

/** The room that a list has beside its field, while it is open. The keyboard of a phone takes a part of the window. */
export function useRoom(field: RefObject<Element | null>, isOpen: boolean): Room | undefined {
  const [room, setRoom] = useState<Room>();
  useLayoutEffect(() => {
    if (!isOpen) return;
    const { visualViewport } = window;
    const measure = () => {
      const { current } = field;
      if (!current) return;
      const top = visualViewport?.offsetTop ?? 0;
      const next = findRoom(current.getBoundingClientRect(), {
        top,
        bottom: top + (visualViewport?.height ?? window.innerHeight),
      });
      setRoom((before) => (before?.side === next.side && before.height === next.height ? before : next));
    };
    measure();
    const ended = new AbortController();
    const { signal } = ended;
    window.addEventListener('resize', measure, { signal });
    window.addEventListener('scroll', measure, { signal, capture: true, passive: true });
    visualViewport?.addEventListener('resize', measure, { signal });
    visualViewport?.addEventListener('scroll', measure, { signal });
    return () => ended.abort();
  }, [field, isOpen]);
  return isOpen ? room : undefined;
}
