import { Deferred } from '../../kernel/deferred.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { followPointer } from '../../widget/gestures/followPointer.ts';
import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import { ColumnLine } from './columnLine.ts';
import type { ColumnWidths } from './columnWidths.ts';

/** Maximum distance of a pointer from the edge between two columns, in pixels. Fingers are less precise. */
const reach = { mouse: 6, touch: 16 };

type Pair = readonly [before: number, after: number];

/** Lets users drag the edge between two columns, which share their total width. */
export class ColumnResize {
  /** Cancels the current drag and restores the columns. */
  #end: (() => void) | undefined;
  /** Shows the dragged edge in the older layout, whose columns are only resized at the end. */
  readonly #line: ColumnLine;

  constructor(
    private readonly host: TableHost,
    private readonly widths: ColumnWidths,
  ) {
    this.#line = new ColumnLine(host, tableClass.resizeLine);
  }

  get isRunning(): boolean {
    return this.#end !== undefined;
  }

  /** Returns the two columns whose edge is under the pointer. */
  find(event: MouseEvent): Pair | undefined {
    const { frame, columns } = this.host;
    const column = frame.columnAt(event.target);
    const cell = column === undefined || column < 0 ? undefined : frame.headerCell(column);
    if (!cell || column === undefined || !frame.headerRow.contains(cell)) return undefined;
    const { left, right } = cell.getBoundingClientRect();
    const isTouch = event instanceof PointerEvent && event.pointerType === 'touch';
    const maxDistance = isTouch ? reach.touch : reach.mouse;
    const isRtl = getReadingDirection() === 'rtl';
    const [atStart, atEnd] = [event.clientX - left <= maxDistance, right - event.clientX <= maxDistance];
    const pair: Pair | undefined =
      (isRtl ? atEnd : atStart) && column > 0
        ? [column - 1, column]
        : (isRtl ? atStart : atEnd) && column < columns.all.length - 1
          ? [column, column + 1]
          : undefined;
    const areResizable = pair?.every((each) => columns.at(each)?.resizable !== 'disabled');
    const isAnyEnabled = pair?.some((each) => columns.at(each)?.resizable === 'enabled');
    return areResizable && isAnyEnabled ? pair : undefined;
  }

  start(event: PointerEvent, finish: (widths: ReadonlyMap<number, number>, event: Event) => void): boolean {
    const pair = event.button === 0 ? this.find(event) : undefined;
    if (!pair || this.#end) return false;
    const { host, widths } = this;
    const [before, after] = pair;
    const initialWidths = [widths.of(before), widths.of(after)] as const;
    const minWidths = [widths.minimumOf(before), widths.minimumOf(after)] as const;
    const direction = getReadingDirection() === 'rtl' ? -1 : 1;
    let current: ReadonlyMap<number, number> | undefined;
    const isOlderLayout = host.theme.layout === 'legacy';
    const edge = host.frame.headerCell(after)?.getBoundingClientRect()[direction === 1 ? 'left' : 'right'] ?? 0;
    if (isOlderLayout) this.#line.show(edge);
    else this.#mark(after, true);
    // Blocks all other changes of the table until the drag ends.
    const { promise: dragEnded, resolve } = new Deferred<void>();
    void host.queue.add(() => dragEnded);
    const move = ({ pageX }: PointerEvent) => {
      const requestedWidth = initialWidths[0] + (pageX - event.pageX) * direction;
      const width = Math.max(
        minWidths[0],
        Math.min(requestedWidth, initialWidths[0] + initialWidths[1] - minWidths[1]),
      );
      current = new Map([
        [before, width],
        [after, initialWidths[0] + initialWidths[1] - width],
      ]);
      if (!isOlderLayout) {
        widths.preview(current);
      } else if (requestedWidth > 0 && requestedWidth < initialWidths[0] + initialWidths[1]) {
        this.#line.show(edge + (width - initialWidths[0]) * direction);
      } else {
        // Outside of the two columns, releasing the edge changes nothing.
        this.#line.hide();
        current = undefined;
      }
    };
    const end = (last?: PointerEvent) => {
      if (last) move(last);
      resolve();
      this.#end = undefined;
      this.#mark(after, false);
      this.#line.hide();
      if (last && current && Math.abs(last.pageX - event.pageX) > 2) finish(current, last);
      else
        widths.preview(
          new Map([
            [before, initialWidths[0]],
            [after, initialWidths[1]],
          ]),
        );
    };
    this.#end = followPointer(event, { move, end });
    event.preventDefault();
    return true;
  }

  /** Call this when the table is removed from the document. */
  cancel(): void {
    this.#end?.();
  }

  #mark(column: number, isResized: boolean): void {
    const { frame, rows, parts } = this.host;
    const { element } = parts.addRow;
    const cells = [
      frame.headerCell(column),
      frame.footerCell(column),
      element && frame.cell({ element }, column),
      ...rows.all.map((row) => frame.cell(row, column)),
    ];
    for (const cell of cells) cell?.classList.toggle(tableClass.resizedCell, isResized);
  }
}
