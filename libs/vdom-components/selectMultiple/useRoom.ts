import type { RefObject } from 'preact';
import { useLayoutEffect, useState } from 'preact/hooks';
import { findRoom, type Room } from './room.ts';

/** The room that a list has beside its field. */
export interface RoomOnPage extends Room {
  readonly fieldWidth: number;
  /** Whether the user has scrolled the field away. */
  readonly isFieldGone: boolean;
}

/** How much of the window the header of the page takes, as far as the page says that. */
const measureHeader = () => Number.parseFloat(getComputedStyle(document.documentElement).scrollPaddingTop) || 0;

/** The keyboard of a phone takes a part of the window. */
export function measureRoom(field: HTMLElement): RoomOnPage {
  const { visualViewport } = window;
  const top = visualViewport?.offsetTop ?? 0;
  const view = { top, bottom: top + (visualViewport?.height ?? window.innerHeight) };
  const box = field.getBoundingClientRect();
  const { side, height } = findRoom(box, view);
  const isFieldGone = box.bottom <= Math.max(top, measureHeader()) || box.top >= view.bottom;
  return { side, height, fieldWidth: field.offsetWidth, isFieldGone };
}

/** Follows the room of an open list from what it was at the start, which is undefined while the list is closed. */
export function useRoom(field: RefObject<HTMLElement | null>, start: RoomOnPage | undefined): RoomOnPage | undefined {
  const [later, setLater] = useState({ start, room: start });
  useLayoutEffect(() => {
    if (!start) return;
    const measure = () => {
      const { current } = field;
      if (!current) return;
      const next = { start, room: measureRoom(current) };
      setLater((before) => (JSON.stringify(before) === JSON.stringify(next) ? before : next));
    };
    const { visualViewport } = window;
    const ended = new AbortController();
    const { signal } = ended;
    window.addEventListener('resize', measure, { signal });
    window.addEventListener('scroll', measure, { signal, capture: true, passive: true });
    visualViewport?.addEventListener('resize', measure, { signal });
    visualViewport?.addEventListener('scroll', measure, { signal });
    return () => ended.abort();
  }, [field, start]);
  return later.start === start ? later.room : start;
}
