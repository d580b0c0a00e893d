/*
 * Shows two handles at the edges of a range of selected rows, and turns finger movements into
 * range selections. Showing starts with a single row. A touch on one handle fixes the opposite end
 * as the anchor, and each move selects from there to the row under the finger and places the
 * handles again. Placing checks the range against the current rows and selection, and hides the
 * handles if they no longer match.
 */
import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import './touchHandles.css';

type End = 'top' | 'bottom';

const looks = {
  top: { className: tableClass.topHandle, icon: tableClass.topHandleIcon, label: 'labelAccSelectionAffordanceTop' },
  bottom: {
    className: tableClass.bottomHandle,
    icon: tableClass.bottomHandleIcon,
    label: 'labelAccSelectionAffordanceBottom',
  },
} as const;

/** Two handles at the first and the last selected row, by which a finger makes the range longer or shorter. */
export class TouchHandles {
  /**
   * Row indexes, with top never greater than bottom.
   */
  #range: Readonly<Record<End, number>> | undefined;
  #handles: Readonly<Record<End, HTMLElement>> | undefined;
  #shown = new AbortController();

  constructor(private readonly host: TableHost) {}

  show(row: number): void {
    // Removes the handles and listeners of an earlier call, which would otherwise stay beside the
    // new ones.
    this.hide();
    this.#range = { top: row, bottom: row };
    this.#shown = new AbortController();
    const { signal } = this.#shown;
    this.#handles = { top: this.#make('top', signal), bottom: this.#make('bottom', signal) };
    this.host.root.append(...Object.values(this.#handles));
    // The handles are children of the root, not of the scroller, so they have to follow the rows
    // by themselves.
    this.host.parts.layout.scroller.addEventListener('scroll', () => this.place(), { signal, passive: true });
    this.place();
  }

  hide(): void {
    // Removes the scroll listener and the touch listeners of both handles together.
    this.#shown.abort();
    for (const handle of Object.values(this.#handles ?? {})) handle.remove();
    this.#handles = undefined;
    this.#range = undefined;
  }

  /** Called when rows may have moved. */
  place(): void {
    const { rows, root, parts } = this.host;
    if (!this.#range || !this.#handles) return;
    const outer = root.getBoundingClientRect();
    const view = parts.layout.scroller.getBoundingClientRect();
    for (const end of ['top', 'bottom'] as const) {
      const row = rows.at(this.#range[end]);
      if (!row || !parts.selection.isRowSelected(row.key)) {
        this.hide();
        return;
      }
      const edge = row.element.getBoundingClientRect()[end];
      const handle = this.#handles[end];
      // An edge exactly on the border of the visible area still shows its handle.
      handle.hidden = edge < view.top || edge > view.bottom;
      // Converts viewport coordinates to those of the root. With an edge at 250 and the root's top
      // at 100, top is 150px.
      Object.assign(handle.style, {
        top: `${edge - outer.top}px`,
        left: `${view.left + view.width / 2 - outer.left}px`,
      });
    }
  }

  #make(end: End, signal: AbortSignal): HTMLElement {
    const { className, icon: iconClass, label } = looks[end];
    const handle = document.createElement('div');
    const icon = document.createElement('div');
    handle.className = `${className} ${tableClass.handleTouchArea}`;
    icon.className = iconClass;
    icon.role = 'button';
    icon.ariaLabel = this.host.translate(label);
    handle.append(icon);
    /** The row that stays at the other end of the range. */
    let anchor: number | undefined;
    const start = (event: TouchEvent) => {
      if (event.touches.length !== 1) return;
      event.preventDefault();
      // Fixed for the whole drag, since the ends swap when the finger crosses the anchor. With
      // rows 3 to 5, dragging the top handle keeps 5.
      anchor = this.#range?.[end === 'top' ? 'bottom' : 'top'];
    };
    const move = (event: TouchEvent) => {
      const [touch] = event.changedTouches;
      if (anchor === undefined || !touch) return;
      if (event.cancelable) event.preventDefault();
      // Touch events keep the element where the touch began as their target, so the row under the
      // finger must be looked up by position.
      this.#stretch(anchor, document.elementFromPoint(touch.clientX, touch.clientY));
    };
    const forget = () => (anchor = undefined);
    // In a passive listener, preventDefault would have no effect.
    handle.addEventListener('touchstart', start, { signal, passive: false });
    handle.addEventListener('touchmove', move, { signal, passive: false });
    handle.addEventListener('touchend', forget, { signal });
    handle.addEventListener('touchcancel', forget, { signal });
    return handle;
  }

  #stretch(anchor: number, target: Element | null): void {
    const { rows, parts } = this.host;
    const index = rows.indexOf(rows.around(target));
    if (index < 0) return;
    // With anchor 5, a finger on row 2 gives 2 to 5, and one on row 8 gives 5 to 8.
    this.#range = { top: Math.min(anchor, index), bottom: Math.max(anchor, index) };
    // Must come before place, which hides the handles if a row at either end isn't selected.
    parts.selection.selectRange('row', anchor, index);
    this.place();
  }
}
