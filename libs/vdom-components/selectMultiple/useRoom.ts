import type { RefObject } from 'preact';
import { useLayoutEffect, useState } from 'preact/hooks';
import { findRoom, type Room } from './room.ts';

interface RoomOnPage extends Room {
  readonly fieldWidth: number;
  /** Whether the user has scrolled the field away. */
  readonly isFieldGone: boolean;
}

/** How much of the window the header of the page takes, as far as the page says that. */
const measureHeader = () => Number.parseFloat(getComputedStyle(document.documentElement).scrollPaddingTop) || 0;

/** The room that a list has beside its field, while it is open. The keyboard of a phone takes a part of the window. */
export function useRoom(field: RefObject<HTMLElement | null>, isOpen: boolean): RoomOnPage | undefined {
  const [room, setRoom] = useState<RoomOnPage>();
  useLayoutEffect(() => {
    if (!isOpen) return;
    const { visualViewport } = window;
    const measure = () => {
      const { current } = field;
      if (!current) return;
      const top = visualViewport?.offsetTop ?? 0;
      const view = { top, bottom: top + (visualViewport?.height ?? window.innerHeight) };
      const box = current.getBoundingClientRect();
      const { side, height } = findRoom(box, view);
      const isFieldGone = box.bottom <= Math.max(top, measureHeader()) || box.top >= view.bottom;
      const next: RoomOnPage = { side, height, fieldWidth: current.offsetWidth, isFieldGone };
      setRoom((before) => (JSON.stringify(before) === JSON.stringify(next) ? before : next));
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
