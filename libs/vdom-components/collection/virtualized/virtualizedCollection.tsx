import type { ComponentChild, Ref, RefObject } from 'preact';
import { useEffect, useImperativeHandle, useLayoutEffect, useMemo, useRef, useState } from 'preact/hooks';
import { useLatest } from '../../hooks/useLatest.ts';
import { afterPaint } from '../../utils/afterPaint.ts';
import { Collection } from '../collection.tsx';
import { getDefaultRangeExtractor, type RangeExtractor, type RowRange } from './range.ts';
import { RowPlaces } from './rowPlaces.ts';
import './virtualizedCollection.css';

/** Marks a row of which the data is still on its way. */
export const PLACEHOLDER_STYLE_CLASS = 'kx-virtual-placeholder';

export interface VirtualizedHandle {
  scrollToStart(): void;
  /** Scrolls no further than needed to show the whole row. */
  scrollToRow(index: number): void;
  /** Scrolls so far that a row comes to where another one stands. */
  replaceRow(index: number, by: number): void;
  /** The first row of which the user sees all. */
  getFirstOnShow(): number;
  /** Whether the user sees any of a row. */
  isOnShow(index: number): boolean;
  /** The row that is a page away from another. */
  getPageEnd(index: number, isUpwards: boolean): number;
}

interface Props {
  readonly ref?: Ref<VirtualizedHandle> | undefined;
  /** The element that scrolls. The collection is all that it holds. */
  readonly scroller: RefObject<HTMLElement | null>;
  readonly count: number;
  /** Draws the row at a position as one element. */
  readonly children: (index: number) => ComponentChild;
  /** Called with the rows that are drawn, and when these change. */
  readonly onRange?: ((range: RowRange) => void) | undefined;
  readonly getRange?: RangeExtractor | undefined;
}

const defaultRange = getDefaultRangeExtractor();

/** What can be seen of the list, in pixels. Before it is measured, it counts as large as the lists of fields are. */
const firstView = { top: 0, height: 320 };

const leastRowHeight = 48;

/** Draws only those rows of a long list that are on show or near to it. They may differ in height. */
export function VirtualizedCollection({ ref, scroller, count, children, onRange, getRange = defaultRange }: Props) {
  const places = useMemo(() => new RowPlaces(leastRowHeight), []);
  const view = useRef(firstView);
  const rows = useRef<HTMLDivElement>(null);
  const [, redraw] = useState({});
  /** A list appears sooner when the rows beyond its edges are drawn after those that the user sees. */
  const [isOnShow, setIsOnShow] = useState(false);
  const hasRows = count > 0;
  useEffect(() => (hasRows ? afterPaint(() => setIsOnShow(true)) : undefined), [hasRows]);

  const findRange = (): RowRange => {
    const { top, height } = view.current;
    const visible = { start: places.indexAt(top), end: Math.min(places.indexAt(top + height) + 1, places.count) };
    return isOnShow ? getRange(visible, places.count) : visible;
  };
  places.count = count;
  const range = findRange();
  const { start, end } = range;
  const latest = useLatest({ range, findRange });

  useLayoutEffect(() => {
    const { current: element } = scroller;
    if (!element) return;
    const follow = () => {
      view.current = { top: element.scrollTop, height: element.clientHeight };
      const { range, findRange } = latest.current;
      const next = findRange();
      if (next.start !== range.start || next.end !== range.end) redraw({});
    };
    const observer = new ResizeObserver(follow);
    observer.observe(element);
    element.addEventListener('scroll', follow, { passive: true });
    return () => {
      observer.disconnect();
      element.removeEventListener('scroll', follow);
    };
  }, [scroller, latest]);

  useLayoutEffect(() => {
    const { top } = view.current;
    const first = places.indexAt(top);
    const edge = places.edgeOf(first);
    let hasChanged = false;
    for (const [index, row] of [...(rows.current?.children ?? [])].entries()) {
      if (places.measure(start + index, row.getBoundingClientRect().height)) hasChanged = true;
    }
    if (!hasChanged) return;
    // What the user looks at stays where it is, when rows above it turn out to be higher.
    const shift = places.edgeOf(first) - edge;
    if (shift !== 0 && top > 0) scroller.current?.scrollBy({ top: shift, behavior: 'instant' });
    redraw({});
  });

  useLayoutEffect(() => onRange?.({ start, end }), [start, end, onRange]);

  useImperativeHandle(
    ref ?? null,
    () => ({
      scrollToStart() {
        // Mostly it is there, and to ask the browser takes time while the user writes.
        if (view.current.top > 0) scroller.current?.scrollTo({ top: 0, behavior: 'instant' });
      },
      scrollToRow(index) {
        const { current: element } = scroller;
        if (!element) return;
        const [top, bottom] = [places.edgeOf(index), places.edgeOf(index + 1)];
        if (top < element.scrollTop) element.scrollTop = top;
        else if (bottom > element.scrollTop + element.clientHeight) element.scrollTop = bottom - element.clientHeight;
      },
      replaceRow(index, by) {
        scroller.current?.scrollBy({ top: places.edgeOf(by) - places.edgeOf(index), behavior: 'instant' });
      },
      getFirstOnShow() {
        const top = scroller.current?.scrollTop ?? 0;
        const index = places.indexAt(top);
        return places.edgeOf(index) < top ? index + 1 : index;
      },
      isOnShow(index) {
        const { scrollTop = 0, clientHeight = 0 } = scroller.current ?? {};
        return places.edgeOf(index + 1) > scrollTop && places.edgeOf(index) < scrollTop + clientHeight;
      },
      getPageEnd(index, isUpwards) {
        const height = scroller.current?.clientHeight ?? 0;
        const end = places.indexAt(places.edgeOf(index) + (isUpwards ? -height : height));
        return isUpwards ? Math.min(end + 1, Math.max(0, index - 1)) : Math.max(end - 1, index + 1);
      },
    }),
    [places, scroller],
  );

  const indexes = Array.from({ length: Math.max(0, end - start) }, (_each, index) => start + index);
  return (
    <div class="kx-virtual-space" role="presentation" style={{ blockSize: `${places.end}px` }}>
      <div ref={rows} class="kx-virtual-rows" role="presentation" style={{ translate: `0 ${places.edgeOf(start)}px` }}>
        <Collection items={indexes}>{({ data }) => children(data)}</Collection>
      </div>
    </div>
  );
}
