import { useRef, useState } from 'preact/hooks';
import type { ListData } from './listData.ts';

/** Maximum time between a release and the browser's click, in milliseconds. */
const clickTimeout = 100;

/** Movement of the pointer between press and release that still counts as a click, in pixels. */
const clickTolerance = 8;

/**
 * Returns the given data, and listeners that make sure that a click reaches the pressed row. While the user is pressing
 * a row, the data doesn't change, because another row could take its place. If the whole list moves, another row is
 * below the pointer, and the click is passed on.
 */
export function usePressedRow<Data, Key>(latestData: ListData<Data, Key> | null | undefined) {
  const [pressedData, setPressedData] = useState<ListData<Data, Key> | undefined>(undefined);
  const timer = useRef<ReturnType<typeof setTimeout> | undefined>(undefined);
  const press = useRef<PointerEvent | undefined>(undefined);
  const data = pressedData ?? latestData ?? undefined;
  const onPointerDown = (event: PointerEvent) => {
    const { target } = event;
    press.current = event;
    // Browsers don't report the release of a scroll bar.
    if (!(target instanceof Element && target.closest('[data-index]'))) return;
    clearTimeout(timer.current);
    setPressedData(data);
    const ended = new AbortController();
    const release = () => {
      ended.abort();
      timer.current = setTimeout(() => setPressedData(undefined), clickTimeout);
    };
    for (const type of ['pointerup', 'pointercancel'])
      window.addEventListener(type, release, { capture: true, signal: ended.signal });
  };
  const onClickCapture = (event: MouseEvent) => {
    const { target, clientX = 0, clientY = 0 } = press.current ?? {};
    press.current = undefined;
    const row = target instanceof Element && target.closest('[data-index]');
    const isInPlace = Math.hypot(event.clientX - clientX, event.clientY - clientY) <= clickTolerance;
    if (!row || !isInPlace || !(event.target instanceof Node) || row.contains(event.target)) return;
    event.stopPropagation();
    target.dispatchEvent(new MouseEvent('click', event));
  };
  return { data, pressProps: { onPointerDown, onClickCapture } };
}
