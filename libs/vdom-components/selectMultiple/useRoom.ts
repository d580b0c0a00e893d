import type { RefObject } from 'preact';
import { useLayoutEffect, useState } from 'preact/hooks';
import { useLatest } from '../hooks/useLatest.ts';
import { findRoom, type Room } from './room.ts';

/** Room for a list beside its field. */
export interface RoomOnPage extends Room {
  readonly fieldWidth: number;
  /** True if the user has scrolled the field out of view. */
  readonly isFieldOutOfView: boolean;
}

/** Returns the height of the page's header, if the page declares it as `scroll-padding-top`. */
const measureHeader = () => Number.parseFloat(getComputedStyle(document.documentElement).scrollPaddingTop) || 0;

/** Measures the room around a field. The on-screen keyboard of a phone reduces it. */
export function measureRoom(field: HTMLElement): RoomOnPage {
  const { visualViewport } = window;
  const top = visualViewport?.offsetTop ?? 0;
  const view = { top, bottom: top + (visualViewport?.height ?? window.innerHeight) };
  const box = field.getBoundingClientRect();
  const { side, height } = findRoom(box, view);
  const isFieldOutOfView = box.bottom <= Math.max(top, measureHeader()) || box.top >= view.bottom;
  return { side, height, fieldWidth: field.offsetWidth, isFieldOutOfView };
}

/**
 * Returns the current room of an open list, beginning with `start`. Undefined while the list is closed. Calls `close`
 * when the field is hidden.
 */
export function useRoom(
  field: RefObject<HTMLElement | null>,
  start: RoomOnPage | undefined,
  close: () => void,
): RoomOnPage | undefined {
  const latestClose = useLatest(close);
  const [latest, setLatest] = useState({ start, room: start });
  useLayoutEffect(() => {
    if (!start) return;
    const measure = () => {
      const { current } = field;
      if (!current) return;
      const next = { start, room: measureRoom(current) };
      setLatest((before) => (JSON.stringify(before) === JSON.stringify(next) ? before : next));
    };
    const { visualViewport } = window;
    const listening = new AbortController();
    const { signal } = listening;
    window.addEventListener('resize', measure, { signal });
    window.addEventListener('scroll', measure, { signal, capture: true, passive: true });
    visualViewport?.addEventListener('resize', measure, { signal });
    visualViewport?.addEventListener('scroll', measure, { signal });
    const observer = new ResizeObserver(() => {
      if (field.current?.checkVisibility()) measure();
      else latestClose.current();
    });
    if (field.current) observer.observe(field.current);
    return () => {
      listening.abort();
      observer.disconnect();
    };
  }, [field, start, latestClose]);
  return latest.start === start ? latest.room : start;
}
