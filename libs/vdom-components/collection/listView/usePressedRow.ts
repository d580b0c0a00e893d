import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { indexOfKey, itemAt, type ListData } from './listData.ts';

/** Time that users need to react to what they see, in milliseconds. */
const reactionTime = 300;

/** Maximum time between a release and the browser's click, in milliseconds. */
const clickTimeout = 100;

/** Movement of the pointer between press and release that still counts as a click, in pixels. */
const clickTolerance = 8;

/** Remembers the data that the user had seen when they decided to press. */
function useSeenData<Data, Key>(latestData: ListData<Data, Key> | undefined) {
  const latest = useRef(latestData);
  const replaced = useRef<readonly { readonly data: ListData<Data, Key>; readonly end: number }[]>([]);
  const isExpected = useRef(false);
  useLayoutEffect(() => {
    const data = isExpected.current ? undefined : latest.current;
    isExpected.current = false;
    latest.current = latestData;
    const end = performance.now();
    if (data) replaced.current = [...replaced.current.filter((each) => each.end > end - reactionTime), { data, end }];
  }, [latestData]);
  return {
    find: ({ timeStamp }: Event) => replaced.current.find(({ end }) => end > timeStamp - reactionTime)?.data,
    expectOthers: () => {
      isExpected.current = true;
      replaced.current = [];
    },
  };
}

/**
 * Returns the given data, and listeners that make sure that a click reaches the pressed row. While the user is pressing
 * a row, the data doesn't change, because another row could take its place. If that has just happened, the data is the
 * previous one. If the whole list moves, another row is below the pointer, and the click is passed on.
 *
 * `canMove` returns whether new rows move the visible ones. Call `expectOtherRows` when the user searches.
 */
export function usePressedRow<Data, Key>(latestData: ListData<Data, Key> | null | undefined, canMove: () => boolean) {
  const [pressedData, setPressedData] = useState<ListData<Data, Key> | undefined>(undefined);
  const timer = useRef<ReturnType<typeof setTimeout> | undefined>(undefined);
  const press = useRef<PointerEvent | undefined>(undefined);
  const data = pressedData ?? latestData ?? undefined;
  const seenData = useSeenData(latestData ?? undefined);
  const onPointerDown = (event: PointerEvent) => {
    const { target } = event;
    press.current = event;
    // Browsers don't report the release of a scroll bar.
    if (!(target instanceof Element && target.closest('[data-index]'))) return;
    clearTimeout(timer.current);
    setPressedData((canMove() ? seenData.find(event) : undefined) ?? data);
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
    const row = target instanceof Element && target.closest<HTMLElement>('[data-index]');
    const key = row && pressedData && itemAt(pressedData, Number(row.dataset.index))?.metadata.key;
    if (row && latestData && pressedData !== latestData && indexOfKey(latestData, key) < 0) {
      // The row was removed.
      event.stopPropagation();
      return;
    }
    const isInPlace = Math.hypot(event.clientX - clientX, event.clientY - clientY) <= clickTolerance;
    if (!row || !isInPlace || !(event.target instanceof Node) || row.contains(event.target)) return;
    event.stopPropagation();
    target.dispatchEvent(new MouseEvent('click', event));
  };
  return { data, pressProps: { onPointerDown, onClickCapture }, expectOtherRows: seenData.expectOthers };
}
