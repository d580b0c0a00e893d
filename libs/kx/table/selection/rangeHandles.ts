/*
 * Places two touch handles at the edges of a selected row range and turns their drags into new
 * selections. The range is kept as keys, and positions are measured again from the rendered rows
 * whenever the table scrolls, a drag changes the range or a caller reports movement. Each drag
 * keeps one end fixed and looks up the row nearest to the pointer for the other. As soon as an end
 * row is missing or no longer selected, both handles disappear.
 */
import { type HandleEnd, TouchHandles } from '../../collections/common/touchHandles.ts';
import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import { rowNear, viewOfRows } from './rowsUnderPointer.ts';
import './rangeHandles.css';

const handleStyles = {
  start: { className: tableClass.topHandle, icon: tableClass.topHandleIcon, label: 'labelAccSelectionAffordanceTop' },
  end: {
    className: tableClass.bottomHandle,
    icon: tableClass.bottomHandleIcon,
    label: 'labelAccSelectionAffordanceBottom',
  },
} as const satisfies Record<HandleEnd, object>;

/** Handles at the first and last selected row, with which touch users change the range. */
export class RangeHandles {
  readonly #handles: TouchHandles;
  /** Keys of the first and last row in the range. */
  #range: Readonly<Record<HandleEnd, unknown>> | undefined;
  /**
   * The first controller has no listeners. It lets `hide` abort without checking whether the
   * handles were ever shown.
   */
  #scrollListener = new AbortController();

  constructor(private readonly host: TableHost) {
    this.#handles = new TouchHandles({
      view: viewOfRows(host),
      begin: (end) => this.#startDrag(end),
      end: () => this.place(),
    });
  }

  show(row: number): void {
    // Removes the scroll listener of an earlier call, which would otherwise stay beside the new
    // one.
    this.hide();
    const { root, parts, rows, translate } = this.host;
    const key = rows.at(row)?.key;
    // The range begins with a single row, so both handles refer to the same key until one is
    // dragged.
    this.#range = { start: key, end: key };
    for (const end of ['start', 'end'] as const) {
      const { area, dot } = this.#handles[end];
      const { className, icon, label } = handleStyles[end];
      area.classList.add(className, tableClass.handleTouchArea);
      dot.className = icon;
      dot.ariaLabel = translate(label);
      root.append(area);
    }
    // An aborted controller can't be used again, so each showing needs its own.
    this.#scrollListener = new AbortController();
    const { signal } = this.#scrollListener;
    parts.layout.scroller.addEventListener('scroll', () => this.place(), { signal, passive: true });
    this.place();
  }

  hide(): void {
    this.#range = undefined;
    this.#handles.stop();
    this.#scrollListener.abort();
    for (const end of ['start', 'end'] as const) this.#handles[end].area.remove();
  }

  /** Call this when rows may have moved. */
  place(): void {
    const { rows, root, parts } = this.host;
    const range = this.#range;
    if (!range) return;
    const outer = root.getBoundingClientRect();
    const view = parts.layout.scroller.getBoundingClientRect();
    for (const end of ['start', 'end'] as const) {
      const row = rows.get(range[end]);
      if (!row || !parts.selection.isRowSelected(row.key)) {
        this.hide();
        return;
      }
      const edge = row.element.getBoundingClientRect()[end === 'start' ? 'top' : 'bottom'];
      const { style } = this.#handles[end].area;
      // Hides a handle whose edge has scrolled out of the rows' view, but keeps it in place so
      // that it can reappear.
      style.visibility = edge < view.top || edge > view.bottom ? 'hidden' : '';
      // Converts window coordinates to ones within the root. An edge at 340 in a root that starts
      // at 100 gives 240px.
      style.top = `${edge - outer.top}px`;
      style.left = `${view.left + view.width / 2 - outer.left}px`;
    }
  }

  #startDrag(end: HandleEnd): ((event: PointerEvent) => void) | undefined {
    /** The row that stays at the other end of the range. */
    const anchor = this.#range?.[end === 'start' ? 'end' : 'start'];
    // The anchor is fixed when the drag begins, because `#range` swaps its ends once the pointer
    // passes the anchor.
    return this.#range && ((event) => this.#changeRange(anchor, event));
  }

  #changeRange(anchor: unknown, event: PointerEvent): void {
    const { rows, parts } = this.host;
    const [from, to] = [rows.indexOfKey(anchor), rowNear(this.host, event)];
    if (from < 0 || to < 0) return;
    const key = rows.at(to)?.key;
    // Keeps `start` above `end`. With the anchor at index 5, a pointer at row 2 gives rows 2 to 5,
    // and one at row 8 gives rows 5 to 8.
    this.#range = to < from ? { start: key, end: anchor } : { start: anchor, end: key };
    // Must precede `place`, which hides the handles if the row at either end isn't selected.
    parts.selection.selectRange('row', from, to);
    this.place();
  }
}
