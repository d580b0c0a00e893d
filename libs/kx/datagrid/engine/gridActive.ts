import { untilAborted } from '../../collections/common/untilAborted.ts';
import { isLogicalAncestorOrSelf } from '../../kernel/dom/logicalTree.ts';
import { recentPointer } from '../../kernel/dom/recentInput.ts';
import { Replacement } from '../../kernel/dom/replacement.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { GridAxis, GridPlace } from '../../providers/gridContract.ts';
import { gridClass } from '../classes.ts';
import type { CurrentCell } from '../gridOptions.ts';
import { describeItem, findAnywhere, findDrawn, findStart, isSamePlace } from './active/currentCell.ts';
import type { GridHost } from './host.ts';
import type { ActiveItem, ActivePart } from './parts.ts';
import { isVisible } from './scrolling/visibleCells.ts';
import { indexAxisOf } from './types.ts';

interface ActivateOptions {
  readonly event?: Event;
  /** Changes neither the scroll position nor the focus. */
  readonly isStill?: boolean;
  /** Doesn't move the focus. */
  readonly keepsFocus?: boolean;
  /** Called as soon as something else becomes active. */
  readonly onChange?: () => void;
}

/** Manages the active cell, header or label, which is the target of keys, and keeps the focus there. */
export class GridActive implements ActivePart {
  #current: ActiveItem | undefined;
  #markedElement: HTMLElement | undefined;
  #focusedElement: HTMLElement | undefined;
  /** Last value of `currentCell` that the grid itself wrote, to recognize changes by the application. */
  #lastWritten: CurrentCell | null | undefined;
  #hasFocus = false;
  /** Aborts the previous activation when a newer one begins. */
  #activation = new AbortController();
  /**
   * Item that becomes active as soon as it's drawn. It moves if rows or columns are inserted or removed in the
   * meantime.
   */
  #pendingTarget: ActiveItem | undefined;

  /** Whether the active row or column was removed, or has only moved, since the application was last notified. */
  #isRemoved = false;
  #isMoved = false;

  readonly #replacement = new Replacement();

  constructor(private readonly host: GridHost) {}

  get current(): ActiveItem | undefined {
    return this.#current;
  }

  expectNoKeys(): void {
    this.#replacement.note();
  }

  expectKeys(): void {
    this.#replacement.forget();
  }

  /** The item that is about to become active. If there is none, the same as `current`. */
  get destination(): ActiveItem | undefined {
    return this.#pendingTarget ?? this.#current;
  }

  get isUnexpected(): boolean {
    return this.#replacement.isUnexpected;
  }

  get isUnchosen(): boolean {
    return this.#replacement.isUnchosen;
  }

  /** Element of the active cell, header or label. Undefined while it isn't drawn. */
  get element(): HTMLElement | undefined {
    return this.#current && this.#elementOf(this.#current);
  }

  attach(ended: AbortSignal): void {
    const { root } = this.host;
    root.tabIndex = -1;
    root.role = 'application';
    root.addEventListener('focusin', (event) => this.#handleFocusIn(event), { signal: ended });
    root.addEventListener('focusout', (event) => this.#handleFocusOut(event), { signal: ended });
  }

  reset(): void {
    this.#markedElement = undefined;
    this.#focusedElement = undefined;
  }

  /** Begins an activation. The returned signal aborts when another activation begins. */
  #beginActivation(): AbortSignal {
    this.#activation.abort();
    this.#activation = new AbortController();
    this.#pendingTarget = undefined;
    return this.#activation.signal;
  }

  /**
   * Applies the option `currentCell` after the application has changed it. Clears the selection, unless the application
   * has set the selection, too.
   */
  async applyCurrentCell({ keepsSelection = false } = {}): Promise<void> {
    const { host } = this;
    const place = host.read('currentCell');
    if (place === this.#lastWritten) return;
    const signal = this.#beginActivation();
    const selection = host.read('selection');
    const onChange = () => {
      if (!keepsSelection && host.read('selection') === selection) host.parts.selection.clear();
    };
    if (!place) {
      if (!this.#mayChange(null)) return;
      this.clear();
      onChange();
      return;
    }
    const target = findDrawn(host, place) ?? (await findAnywhere(host, place));
    if (!target || signal.aborted) return;
    // Users who are typing elsewhere on the page keep the focus there.
    const { activeElement } = document;
    const keepsFocus = activeElement !== document.body && !host.root.contains(activeElement);
    await this.activate(target, { keepsFocus, onChange });
  }

  restore(): void {
    const place = this.host.read('currentCell');
    const target = place ? findDrawn(this.host, place) : undefined;
    if (target) void this.activate(target, { isStill: true });
    else if (place && this.#current) void this.#relocate(place);
  }

  /** Finds the current cell if it isn't drawn, without scrolling to it. */
  async #relocate(place: CurrentCell): Promise<void> {
    const signal = this.#beginActivation();
    const found = await findAnywhere(this.host, place);
    if (signal.aborted) return;
    if (found?.type === 'cell') {
      this.moveTo('row', found.row);
      this.moveTo('column', found.column);
    } else if (found?.type === 'header') this.moveTo(indexAxisOf(found.axis), found.index);
    else this.#isRemoved = true;
    this.reportMove();
    // Another row has taken the place of the current one, which is out of view.
    if (!this.element && this.#canTakeFocus) this.focus();
  }

  async activate(target: ActiveItem, options: ActivateOptions = {}): Promise<boolean> {
    const { event, isStill = false, keepsFocus = isStill } = options;
    const { host } = this;
    const signal = this.#beginActivation();
    // Draws the target before notifying listeners, since its keys are unknown until then.
    this.#pendingTarget = target;
    if (!(isStill || findStart(host, target)))
      await untilAborted(host.parts.viewport.reveal(this.#placeOf(target)), signal);
    if (signal.aborted) return false;
    const item = findStart(host, this.#pendingTarget);
    this.#pendingTarget = undefined;
    if (!item) return false;
    const currentCell = describeItem(host, item);
    // If the element is the same, the user hasn't moved: only a part of a merged cell or header was drawn before.
    const hasGrown = this.element !== undefined && this.element === this.#elementOf(item);
    const isNew = !(hasGrown || isSamePlace(this.#lastWritten, currentCell));
    if (isNew && !this.#mayChange(currentCell, event)) return false;
    const before = this.#hasFocus ? this.#current : undefined;
    // The user has moved on from the row that took the place of theirs.
    if (event && this.#current && indexOn('row', item) !== indexOn('row', this.#current)) this.expectKeys();
    this.#current = item;
    if (isNew) {
      this.#lastWritten = currentCell;
      host.parts.selection.frontier = undefined;
      options.onChange?.();
    }
    if (isNew || !this.#hasFocus) host.parts.texts.describeActive(item, before);
    if (isNew) host.write({ currentCell }, { event, writesBack: true });
    this.#hasFocus ||= !keepsFocus;
    this.show();
    // Doesn't wait, since the user's next action is meant for the new target, even while its surroundings are loading.
    if (!isStill) void host.parts.viewport.reveal(this.#placeOf(item)).then(() => this.show());
    return isNew;
  }

  /**
   * Activates a visible item immediately. Returns false if a listener objected. Callers must then leave the selection
   * as it is, too.
   */
  goTo(target: ActiveItem, event: Event): boolean {
    const { selection } = this.host.parts;
    const { frontier } = selection;
    selection.frontier = undefined;
    void this.activate(target, { event });
    if (equals(this.#current, findStart(this.host, target))) return true;
    selection.frontier = frontier;
    return false;
  }

  show(): void {
    const { element } = this;
    if (this.#markedElement !== element) this.#markedElement?.classList.remove(gridClass.active);
    this.#markedElement = element;
    element?.classList.add(gridClass.active);
    this.host.parts.rowMove.markDragHandles();
    this.#showFocus(this.#movingCorner ?? element);
  }

  /** While the user extends the selection from the active cell, the focus is in the moving corner. */
  get #movingCorner(): HTMLElement | undefined {
    const { cells, parts } = this.host;
    const { frontier } = parts.selection;
    return frontier && this.#current?.type === 'cell' ? cells.at(frontier.row, frontier.column)?.element : undefined;
  }

  #showFocus(element: HTMLElement | undefined): void {
    const { parts } = this.host;
    if (this.#focusedElement && this.#focusedElement !== element) {
      this.#setTabStop(false);
      parts.texts.unlabelElement(this.#focusedElement);
    }
    this.#focusedElement = element;
    if (!element) return;
    this.#setTabStop(this.#hasFocus);
    parts.texts.labelElement(element);
    if (this.#canTakeFocus && !element.contains(document.activeElement)) element.focus({ preventScroll: true });
    parts.editing.returnToControl(element);
  }

  /** Whether the user is in the grid, but neither typing nor using a control in the current cell. */
  get #canTakeFocus(): boolean {
    const { root, parts } = this.host;
    const { activeElement } = document;
    const isInGrid =
      activeElement === root ||
      activeElement === document.body ||
      parts.texts.isReading ||
      this.#isElsewhereInGrid(activeElement);
    return this.#hasFocus && isInGrid && !parts.blocks.isTyping && !parts.editing.cell;
  }

  clear(): void {
    this.#current = undefined;
    this.#lastWritten = null;
    this.host.write({ currentCell: null }, { writesBack: true });
    this.show();
  }

  shift(axis: GridAxis, at: number, by: number, key?: unknown): void {
    const pendingIndex = this.#pendingTarget && indexOn(axis, this.#pendingTarget);
    if (this.#pendingTarget && pendingIndex !== undefined && pendingIndex >= at) {
      this.#pendingTarget = movedTo(this.#pendingTarget, axis, Math.max(at, pendingIndex + by));
    }
    const active = this.#current;
    if (active?.type === 'label' || !active) return;
    if (this.#isRemoved && by > 0 && key !== undefined && equals(key, this.#keyOn(axis))) {
      this.#isRemoved = false;
      this.moveTo(axis, at);
      return;
    }
    const index = indexOn(axis, active) ?? -1;
    if (index < at) return;
    const isRemoved = by < 0 && index < at - by;
    this.#isRemoved ||= isRemoved;
    this.moveTo(axis, isRemoved ? at : index + by);
  }

  moveTo(axis: GridAxis, index: number): void {
    const active = this.#current;
    if (!active || (indexOn(axis, active) ?? index) === index) return;
    this.#current = movedTo(active, axis, index);
    this.#isMoved = true;
  }

  reportMove(event?: Event): void {
    const active = this.#current;
    if (this.#isRemoved && this.host.parts.editing.isAway) {
      // Another cell becomes active when the user has finished typing.
      this.show();
      return;
    }
    if (this.#isRemoved && active) this.#activateReplacement(active);
    else if (this.#isMoved && active) {
      // Keeps the previous keys, since `describeItem` can't know the keys of a cell that is no longer drawn.
      const currentCell = { ...this.#lastWritten, ...describeItem(this.host, active) };
      this.#lastWritten = currentCell;
      this.host.write({ currentCell }, { event, writesBack: true });
    }
    this.#isRemoved = false;
    this.#isMoved = false;
    this.show();
  }

  focus(): void {
    this.#hasFocus = true;
    const { element } = this;
    if (element) element.focus({ preventScroll: true });
    else this.host.frame.databody.focus({ preventScroll: true });
  }

  /** Called when the user has left the grid, so that it doesn't take the focus back. */
  releaseFocus(): void {
    this.#hasFocus = false;
  }

  /** Asks listeners. If one objects, restores the option and returns false. */
  #mayChange(currentCell: CurrentCell | null, event?: Event): boolean {
    const { host } = this;
    const previousCurrentCell = this.#lastWritten ?? null;
    if (host.emit('beforeCurrentCell', event, { currentCell, previousCurrentCell })) return true;
    if (host.read('currentCell') !== previousCurrentCell) {
      host.write({ currentCell: previousCurrentCell }, { writesBack: true });
    }
    return false;
  }

  /**
   * Activates the cell or header that takes the place of a removed one, so that keyboard users can continue there.
   * Doesn't scroll to it if the user has scrolled elsewhere.
   */
  #activateReplacement(removed: ActiveItem): void {
    this.clear();
    const next = this.#limitToData(removed);
    if (!this.#hasFocus || !next) return;
    this.expectNoKeys();
    const { row, column } = this.#placeOf(next);
    const isInView =
      (row < 0 || isVisible(this.host, 'row', row)) && (column < 0 || isVisible(this.host, 'column', column));
    void this.activate(next, { isStill: !isInView });
  }

  #keyOn(axis: GridAxis): unknown {
    const reported = this.host.read('currentCell');
    return reported?.type === 'cell' ? reported.keys?.[axis] : reported?.type === 'header' ? reported.key : undefined;
  }

  /** Returns the same place or, if it's beyond the end of the data, the last row or column. */
  #limitToData(active: ActiveItem): ActiveItem | undefined {
    let item: ActiveItem = active;
    for (const axis of ['row', 'column'] as const) {
      const index = indexOn(axis, active);
      const { count, end } = this.host.windows[axis];
      const last = (count < 0 ? end : count) - 1;
      if (last < 0) return undefined;
      if (index !== undefined) item = movedTo(item, axis, Math.min(index, last));
    }
    return item;
  }

  #elementOf(item: ActiveItem): HTMLElement | undefined {
    const { cells, headers, frame } = this.host;
    if (item.type === 'cell') return cells.at(item.row, item.column)?.element;
    if (item.type === 'header') return headers.at(item.axis, item.index, item.level)?.element;
    const label = frame.canvas.querySelector<HTMLElement>(`[data-label="${item.axis} ${item.level}"]`);
    return label ?? undefined;
  }

  #isElsewhereInGrid(element: Element | null): boolean {
    return (
      element !== null && this.host.frame.databody.contains(element) && this.#focusedElement?.contains(element) !== true
    );
  }

  #handleFocusIn({ target, relatedTarget }: FocusEvent): void {
    const isArriving = !this.#hasFocus;
    const { root, frame, cells } = this.host;
    // Pressing a scroll bar also focuses the scroller, but must not take the user to another place.
    const isForGrid = target === root || (target === frame.databody && !recentPointer());
    // When the focused cell is removed, the focus moves to the scroller. The active cell's new index isn't known yet.
    const isRemoving =
      target === frame.databody && relatedTarget instanceof Node && frame.databody.contains(relatedTarget);
    const first = cells.size > 0 ? ({ type: 'cell', row: 0, column: 0 } as const) : undefined;
    const place = this.#current ?? first;
    if (isForGrid && place && (isArriving || !this.#current)) void this.activate(place);
    else if (isForGrid && !isRemoving) this.show();
    this.#hasFocus = true;
    this.#setTabStop(true);
  }

  #handleFocusOut({ relatedTarget }: FocusEvent): void {
    if (relatedTarget instanceof Node && this.host.root.contains(relatedTarget)) return;
    this.#setTabStop(false);
    // If the focus moves nowhere, the focused cell may have been removed, and the user is still in the grid.
    if (relatedTarget instanceof Node && !isLogicalAncestorOrSelf(this.host.root, relatedTarget))
      this.#hasFocus = false;
  }

  /**
   * While the user is in the grid, the Tab key continues from the focused cell. From outside, it leads to the scroller.
   */
  #setTabStop(isTabStop: boolean): void {
    if (this.#focusedElement) this.#focusedElement.tabIndex = isTabStop ? 0 : -1;
  }

  #placeOf(target: ActiveItem): GridPlace<number> {
    if (target.type === 'cell') return target;
    if (target.type === 'label') return { row: -1, column: -1 };
    return indexAxisOf(target.axis) === 'row' ? { row: target.index, column: -1 } : { row: -1, column: target.index };
  }
}

/** Returns the index along an axis. Undefined for labels, and for headers of the other axis. */
function indexOn(axis: GridAxis, item: ActiveItem): number | undefined {
  if (item.type === 'cell') return item[axis];
  return item.type === 'header' && indexAxisOf(item.axis) === axis ? item.index : undefined;
}

function movedTo(item: ActiveItem, axis: GridAxis, index: number): ActiveItem {
  if (item.type === 'cell') return { ...item, [axis]: index };
  return item.type === 'header' ? { ...item, index } : item;
}
