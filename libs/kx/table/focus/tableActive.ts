/*
 * Stores the target that keys act on, marks its element with classes, scrolls it into view and
 * keeps the option `currentRow` in step. New targets go through activate, which may ask listeners
 * before it stores anything and then updates the mark. After a refresh, reset leaves open whether
 * the current row still exists; resume settles that by looking up its key, and keeps the row,
 * picks a substitute or starts again at the top. Rows are found by key because a stored index can
 * be outdated.
 */
import type { FocusRing } from 'vdom-components/utils';
import { Replacement } from '../../kernel/dom/replacement.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import type { ActivateOptions, ActiveElement, ActivePart, Overflow } from '../parts.ts';
import type { RowPlace } from '../tableOptions.ts';

const focusClasses = ['kx-focus', 'kx-focus-highlight'];

/**
 * A row that has moved counts as different even though its key is the same, so activating it
 * reports the new index. Types without an index compare as 0, which leaves only their type to
 * decide.
 */
function isSame(first: ActiveElement | undefined, second: ActiveElement | undefined): boolean {
  if (!first || !second) return first === second;
  if (first.type === 'row' && second.type === 'row') {
    return first.index === second.index && equals(first.key, second.key);
  }
  const indexOf = (element: ActiveElement) => ('index' in element ? element.index : 0);
  return first.type === second.type && indexOf(first) === indexOf(second);
}

/**
 * Returns how far to scroll to show an element that's cut off: no further than necessary, and never past its beginning.
 */
export function distanceToShow({ start, end }: Overflow): number {
  // An element cut off on both sides already fills the view, so scrolling wouldn't show more of
  // it.
  if (start > 0 && end > 0) return 0;
  // With start -20 and end 30 the result is 20, not 30, because the last 10 would push the
  // beginning out of view. A negative result, as below, scrolls back.
  if (end > 0) return Math.min(end, Math.abs(start));
  return start > 0 ? -Math.min(start, Math.abs(end)) : 0;
}

/** Keeps track of the row or cell that keys act on. The DOM focus stays on the table itself. */
export class TableActive implements ActivePart {
  #current: ActiveElement | undefined;
  /** True after a refresh, until it's known whether the current row still exists. */
  #isUncertain = false;
  /**
   * Kept apart from the target, so that the classes can be removed from the old element after the
   * target has changed.
   */
  #markedElement: Element | undefined;
  #hasRing = false;
  readonly #replacement = new Replacement();

  constructor(private readonly host: TableHost) {}

  /** Looks up the row's index again, because rows may have been added or removed since it was stored. */
  get current(): ActiveElement | undefined {
    // If the key is gone, the stored target is returned with its old index, which resume needs to
    // choose the row that takes its place.
    const current = this.#current;
    const index = current?.type === 'row' ? this.host.rows.indexOfKey(current.key) : -1;
    return current?.type === 'row' && index >= 0 ? { ...current, index } : current;
  }

  get isUnexpected(): boolean {
    if (this.#replacement.isUnexpected) return true;
    if (this.#current?.type !== 'row') return false;
    const row = this.host.rows.get(this.#current.key);
    // Without the row, another one may already have its index.
    return !row || row.isRemoved === true;
  }

  get isUnchosen(): boolean {
    return this.#replacement.isUnchosen;
  }

  /** Call this before a key is handled. Shows the user that another row has become the current one. */
  revealReplacement(ring: FocusRing): void {
    this.#replacement.reveal(ring);
  }

  get element(): Element | undefined {
    return this.#markedElement;
  }

  /**
   * Also true while the focus is in a control inside the table, not just on the table itself.
   */
  get hasFocus(): boolean {
    return this.host.root.contains(document.activeElement);
  }

  connect(): void {
    this.applyCurrentRow(this.host.read('currentRow'));
  }

  reset(): void {
    // While a row is being edited nothing becomes uncertain, so resume replaces a missing row with
    // a neighbour instead of clearing it.
    this.#isUncertain = this.host.parts.editing.row === undefined;
    if (this.#isUncertain && this.#current?.type !== 'row') this.#current = undefined;
    this.#show();
  }

  /**
   * Returns false and keeps the previous target if a listener objects. Listeners are asked only if
   * there is an event, so a change without one can't be refused.
   */
  activate(target: ActiveElement, { event, keepsScroll }: ActivateOptions = {}): boolean {
    const { parts } = this.host;
    const before = this.#current;
    if (event) this.#replacement.forget();
    if (!isSame(before, target)) {
      if (!this.#reportRow(target.type === 'row' ? target : undefined, event)) return false;
      // This has to come before the new target is stored: setActionable finds its container
      // through the current target and would otherwise disable the controls of the new one.
      parts.editing.setActionable(false, { keepsFocus: true });
      // #show updates the hint of the current header only, so the hint of the one being left is
      // hidden here.
      this.#hintSorting(before, false);
      this.#current = target;
    }
    if (!keepsScroll && target.type === 'row') this.revealRow(target.index);
    else if (!keepsScroll && 'index' in target) this.revealColumn(target.index);
    this.#show();
    if (!parts.editing.isActionable && this.hasFocus) parts.announcer.announceActive();
    return true;
  }

  resume(event?: Event): void {
    const { rows, parts } = this.host;
    const { hasFocus } = this;
    // Has to run before the flag is cleared and `current` is read. A row that is missing after a
    // refresh gets no neighbour as substitute.
    if (this.#isUncertain && this.#current?.type === 'row' && rows.indexOfKey(this.#current.key) < 0)
      this.#current = undefined;
    this.#isUncertain = false;
    const { current } = this;
    // A table without the focus doesn't scroll by itself.
    const options = { event, keepsScroll: !hasFocus };
    if (current?.type === 'row') {
      // The user may have scrolled elsewhere, so the scroll position stays.
      if (rows.indexOfKey(current.key) < 0) {
        // If the last of 5 rows is deleted, the old index 4 becomes 3. If no rows are left,
        // `noData` becomes current.
        this.#activateRow(Math.min(current.index, rows.length - 1), { event, keepsScroll: true });
        // Noted only after the activation, because activate forgets a replacement when it receives
        // an event.
        this.#replacement.note();
      } else {
        // The row may have moved.
        this.#current = current;
        // Writes the new index to `currentRow` if it has changed. Without an event, listeners
        // can't object to a move that has already happened.
        this.#reportRow(current, undefined);
        this.#show();
      }
    } else if (current?.type === 'header' || current?.type === 'footer') {
      // A negative index means that no visible column was found, so there is nowhere to search
      // from. Otherwise a hidden column gives way to the next visible one.
      const index = current.index < 0 ? current.index : this.firstVisibleColumn(current.index, 1);
      if (index === current.index) this.#show();
      else this.activate({ ...current, index: index ?? 0 }, options);
    } else if (current && this.#elementOf(current)) {
      this.#show();
    } else if (current || hasFocus) {
      this.#current = undefined;
      if (this.host.frame.hasHeader)
        this.activate({ type: 'header', index: this.firstVisibleColumn(0, 1) ?? -1 }, options);
      else if (parts.addRow.element) this.activate({ type: 'addRow' }, options);
      else this.#activateRow(0, options);
    }
  }

  focus(): void {
    this.host.table.focus({ preventScroll: true });
  }

  /**
   * A key takes precedence over an index. The lookup waits in the queue, so it uses the rows
   * present when its turn comes; if the row isn't found, the current target stays.
   */
  applyCurrentRow(place: RowPlace | null): void {
    if (!place) return;
    void this.host.queue
      .add(() => {
        const { rows } = this.host;
        const { rowKey, rowIndex } = place;
        const index = rowKey === undefined || rowKey === null ? (rowIndex ?? -1) : rows.indexOfKey(rowKey);
        const row = rows.at(index);
        if (row) this.activate({ type: 'row', index, key: row.key }, { keepsScroll: !this.hasFocus });
      })
      .catch(() => {});
  }

  /**
   * The search includes `from` itself: if 2 and 3 are hidden, starting at 2 with direction 1 gives
   * 4. The result is undefined if the search runs off either end.
   */
  firstVisibleColumn(from: number, direction: 1 | -1): number | undefined {
    const { columns, parts } = this.host;
    for (let index = from; index >= 0 && index < columns.all.length; index += direction) {
      if (parts.layout.isColumnVisible(index)) return index;
    }
    return undefined;
  }

  revealRow(index: number): void {
    const { rows, parts } = this.host;
    const row = rows.at(index);
    if (!row) return;
    const distance = distanceToShow(parts.layout.overflowOfRow(row.element));
    // Leaving early avoids reporting a scroll position that hasn't changed.
    if (distance === 0) return;
    parts.layout.scrollBy(distance);
    parts.scrollPosition.report();
  }

  revealColumn(index: number): void {
    const { layout, scrollPosition } = this.host.parts;
    const distance = index < 0 ? 0 : distanceToShow(layout.overflowOfColumn(index));
    if (distance === 0) return;
    layout.scrollTo({ x: layout.scrollLeft + distance });
    scrollPosition.report();
  }

  /** Shows or hides the focus ring, which only keyboard users see. */
  showRing(hasRing: boolean): void {
    this.#hasRing = hasRing;
    this.#show();
  }

  #activateRow(index: number, options: ActivateOptions): void {
    const row = this.host.rows.at(index);
    if (row) this.activate({ type: 'row', index, key: row.key }, options);
    else this.activate({ type: 'noData' }, options);
  }

  /** Returns false if a listener keeps the current row. */
  #reportRow(row: { readonly index: number; readonly key: unknown } | undefined, event: Event | undefined): boolean {
    const { read, emit, write } = this.host;
    const before = read('currentRow') ?? {};
    const next = { rowKey: row?.key ?? null, rowIndex: row?.index ?? -1 };
    // A missing value counts as null or -1, so moving from the header to the footer, neither of
    // which is a row, writes nothing and asks nobody.
    if (equals(before.rowKey ?? null, next.rowKey) && (before.rowIndex ?? -1) === next.rowIndex) return true;
    const detail = { currentRow: next, previousCurrentRow: before };
    if (event && !emit('beforeCurrentRow', event, detail)) return false;
    write({ currentRow: next }, { event, writesBack: true });
    return true;
  }

  #elementOf(target: ActiveElement): Element | undefined {
    const { rows, frame, parts } = this.host;
    switch (target.type) {
      case 'row':
        return rows.at(target.index)?.element;
      case 'header':
        return frame.headerCell(target.index);
      case 'footer':
        return frame.footerCell(target.index);
      case 'addRow':
        return parts.addRow.element;
      case 'noData':
        return parts.status.emptyRow;
    }
  }

  #show(): void {
    const { current } = this;
    const element = current && this.#elementOf(current);
    // Rendering can give the same target a new element, so elements are compared here, not
    // targets.
    if (this.#markedElement !== element) this.#markedElement?.classList.remove(tableClass.active, ...focusClasses);
    this.#markedElement = element;
    element?.classList.add(tableClass.active);
    // The ring is hidden while the user works in the controls, because keys then act on those.
    const isRingShown = this.#hasRing && this.hasFocus && !this.host.parts.editing.isActionable;
    for (const name of focusClasses) element?.classList.toggle(name, isRingShown);
    this.#hintSorting(current, isRingShown);
  }

  #hintSorting(target: ActiveElement | undefined, isShown: boolean): void {
    if (target?.type === 'header') this.host.parts.sorting.hint(target.index, isShown);
  }
}
