import type { ComponentChild, Ref, RefObject } from 'preact';
import { useEffect, useImperativeHandle, useLayoutEffect, useMemo, useRef, useState } from 'preact/hooks';
import { useLatest } from '../../hooks/useLatest.ts';
import { afterPaint } from '../../utils/afterPaint.ts';
import { Collection } from '../collection.tsx';
import { getDefaultRangeExtractor, type RangeExtractor, type RowRange } from './range.ts';
import { RowPositions } from './rowPositions.ts';
import './virtualizedCollection.css';

/** Class of a row whose data is still loading. */
export const PLACEHOLDER_STYLE_CLASS = 'kx-virtual-placeholder';

export interface VirtualizedHandle {
  scrollToStart(): void;
  /** Scrolls only as far as needed to show the whole row. */
  scrollToRow(index: number): void;
  /** Scrolls so that the row `newIndex` takes the visible position of the row `index`. */
  replaceRow(index: number, newIndex: number): void;
  /** Returns the first row that is completely visible. */
  getFirstVisible(): number;
  /** Whether at least a part of a row is visible. */
  isVisible(index: number): boolean;
  /** Returns the row that is one page away from another. */
  getPageEnd(index: number, isUpwards: boolean): number;
}

interface Props {
  readonly ref?: Ref<VirtualizedHandle> | undefined;
  /** The scrolling element. It must contain nothing but the collection. */
  readonly scroller: RefObject<HTMLElement | null>;
  readonly count: number;
  /** Renders the row at an index as a single element. */
  readonly children: (index: number) => ComponentChild;
  /** Called with the range of rendered rows, initially and whenever it changes. */
  readonly onRange?: ((range: RowRange) => void) | undefined;
  readonly getRange?: RangeExtractor | undefined;
}

const defaultRange = getDefaultRangeExtractor();

/** Visible part of the list, in pixels. Until it's measured, it counts as high as the dropdown list of a field. */
const initialView = { top: 0, height: 320 };

const estimatedRowHeight = 48;

/** Renders only those rows of a long list that are visible or close to it. Rows can differ in height. */
export function VirtualizedCollection({ ref, scroller, count, children, onRange, getRange = defaultRange }: Props) {
  const positions = useMemo(() => new RowPositions(estimatedRowHeight), []);
  const view = useRef(initialView);
  const rows = useRef<HTMLDivElement>(null);
  const [, redraw] = useState({});
  /**
   * False for the first paint. The list appears sooner if the rows beyond its edges are rendered after the visible
   * ones.
   */
  const [isPainted, setIsPainted] = useState(false);
  const hasRows = count > 0;
  useEffect(() => (hasRows ? afterPaint(() => setIsPainted(true)) : undefined), [hasRows]);

  const findRange = (): RowRange => {
    const { top, height } = view.current;
    const visible = {
      start: positions.indexAt(top),
      end: Math.min(positions.indexAt(top + height) + 1, positions.count),
    };
    return isPainted ? getRange(visible, positions.count) : visible;
  };
  positions.count = count;
  const range = findRange();
  const { start, end } = range;
  const latest = useLatest({ range, findRange });

  useLayoutEffect(() => {
    const { current: element } = scroller;
    if (!element) return;
    const updateView = () => {
      view.current = { top: element.scrollTop, height: element.clientHeight };
      const { range, findRange } = latest.current;
      const next = findRange();
      if (next.start !== range.start || next.end !== range.end) redraw({});
    };
    const observer = new ResizeObserver(updateView);
    observer.observe(element);
    element.addEventListener('scroll', updateView, { passive: true });
    return () => {
      observer.disconnect();
      element.removeEventListener('scroll', updateView);
    };
  }, [scroller, latest]);

  useLayoutEffect(() => {
    const { top } = view.current;
    const first = positions.indexAt(top);
    const edge = positions.edgeOf(first);
    let hasChanged = false;
    for (const [index, row] of [...(rows.current?.children ?? [])].entries()) {
      if (positions.measure(start + index, row.getBoundingClientRect().height)) hasChanged = true;
    }
    if (!hasChanged) return;
    // Keeps the visible rows in place if the measured heights of rows above them differ from the estimate.
    const shift = positions.edgeOf(first) - edge;
    if (shift !== 0 && top > 0) scroller.current?.scrollBy({ top: shift, behavior: 'instant' });
    redraw({});
  });

  useLayoutEffect(() => onRange?.({ start, end }), [start, end, onRange]);

  useImperativeHandle(
    ref ?? null,
    () => ({
      scrollToStart() {
        // The list is usually at the start already. Asking the browser for its position would take time while the user
        // is typing.
        if (view.current.top > 0) scroller.current?.scrollTo({ top: 0, behavior: 'instant' });
      },
      scrollToRow(index) {
        const { current: element } = scroller;
        if (!element) return;
        const [top, bottom] = [positions.edgeOf(index), positions.edgeOf(index + 1)];
        if (top < element.scrollTop) element.scrollTop = top;
        else if (bottom > element.scrollTop + element.clientHeight) element.scrollTop = bottom - element.clientHeight;
      },
      replaceRow(index, newIndex) {
        scroller.current?.scrollBy({ top: positions.edgeOf(newIndex) - positions.edgeOf(index), behavior: 'instant' });
      },
      getFirstVisible() {
        const top = scroller.current?.scrollTop ?? 0;
        const index = positions.indexAt(top);
        return positions.edgeOf(index) < top ? index + 1 : index;
      },
      isVisible(index) {
        const { scrollTop = 0, clientHeight = 0 } = scroller.current ?? {};
        return positions.edgeOf(index + 1) > scrollTop && positions.edgeOf(index) < scrollTop + clientHeight;
      },
      getPageEnd(index, isUpwards) {
        const height = scroller.current?.clientHeight ?? 0;
        const end = positions.indexAt(positions.edgeOf(index) + (isUpwards ? -height : height));
        return isUpwards ? Math.min(end + 1, Math.max(0, index - 1)) : Math.max(end - 1, index + 1);
      },
    }),
    [positions, scroller],
  );

  const indexes = Array.from({ length: Math.max(0, end - start) }, (_each, index) => start + index);
  return (
    <div class="kx-virtual-space" role="presentation" style={{ blockSize: `${positions.totalHeight}px` }}>
      <div
        ref={rows}
        class="kx-virtual-rows"
        role="presentation"
        style={{ translate: `0 ${positions.edgeOf(start)}px` }}
      >
        <Collection items={indexes}>{({ data }) => children(data)}</Collection>
      </div>
    </div>
  );
}
