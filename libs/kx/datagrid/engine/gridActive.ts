import { recentPointer } from '../../kernel/dom/recentInput.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { GridAxis, GridPlace } from '../../providers/older/gridContract.ts';
import { gridClass } from '../classes.ts';
import type { CurrentCell } from '../options.ts';
import type { GridHost } from './host.ts';
import type { ActivePart, ActiveThing } from './parts.ts';
import { indexAxisOf } from './types.ts';

interface ActivateOptions {
  readonly event?: Event;
  /** Leaves the grid where it is scrolled, and the focus where it is. */
  readonly isStill?: boolean;
}

function isSame(one: ActiveThing | undefined, other: ActiveThing | undefined): boolean {
  return equals(one, other);
}

/** Knows the cell, header or label that keys act on, and keeps the focus there. */
export class GridActive implements ActivePart {
  #current: ActiveThing | undefined;
  #marked: HTMLElement | undefined;
  #told: unknown;
  /** The row and column that lie under the active thing, also while they are out of sight. */
  #hasFocus = false;

  /** Whether its row or column went, or only came to stand elsewhere, since the page was told of it. */
  #isGone = false;
  #isMoved = false;

  constructor(private readonly host: GridHost) {}

  get current(): ActiveThing | undefined {
    return this.#current;
  }

  /** What shows it. Undefined while it is out of sight. */
  get element(): HTMLElement | undefined {
    const { cells, headers, frame } = this.host;
    const active = this.#current;
    if (active?.type === 'cell') return cells.at(active.row, active.column)?.element;
    if (active?.type === 'header') return headers.at(active.axis, active.index, active.level)?.element;
    return active
      ? (frame.canvas.querySelector<HTMLElement>(`[data-label="${active.axis} ${active.level}"]`) ?? undefined)
      : undefined;
  }

  attach(ended: AbortSignal): void {
    const { root } = this.host;
    root.tabIndex = -1;
    root.role = 'application';
    root.addEventListener('focusin', (event) => this.#enter(event), { signal: ended });
    root.addEventListener('focusout', (event) => this.#leave(event), { signal: ended });
  }

  connect(): void {
    this.follow();
  }

  reset(): void {
    this.#marked = undefined;
  }

  /** Takes over the option that the page wrote. */
  follow(): void {
    const place = this.host.read('currentCell');
    if (place === this.#told || !place) return;
    const target = this.#find(place);
    if (target) void this.activate(target, { isStill: !this.#hasFocus });
  }

  async activate(target: ActiveThing, { event, isStill = false }: ActivateOptions = {}): Promise<boolean> {
    const { host } = this;
    const before = this.#current;
    const isNew = !isSame(before, target);
    if (isNew) {
      const currentCell = this.#describe(target);
      const previousCurrentCell = before ? this.#describe(before) : null;
      if (!host.tell('beforeCurrentCell', event, { currentCell, previousCurrentCell })) return false;
      this.#current = target;
      this.#told = currentCell;
      host.parts.texts.tellActive(target, before);
      host.write({ currentCell }, { event, isTold: true });
    }
    this.#hasFocus ||= !isStill;
    this.show();
    if (!isStill) await host.parts.viewport.reveal(this.#placeOf(target));
    this.show();
    return isNew;
  }

  show(): void {
    const { element } = this;
    if (this.#marked !== element) {
      this.#marked?.classList.remove(gridClass.active);
      this.#marked?.removeAttribute('aria-labelledby');
    }
    this.#marked = element;
    const { root, id, parts } = this.host;
    parts.rowMove.follow();
    if (!element) return;
    element.classList.add(gridClass.active);
    element.tabIndex = -1;
    element.id ||= `${id}:active`;
    element.setAttribute('aria-labelledby', `${id}:context ${element.id}`);
    const { activeElement } = document;
    const isFree = activeElement === root || activeElement === document.body || this.#isInGrid(activeElement);
    if (this.#hasFocus && isFree && !parts.editing.cell && !element.contains(activeElement)) {
      element.focus({ preventScroll: true });
    }
  }

  clear(): void {
    this.#current = undefined;
    this.#told = null;
    this.host.write({ currentCell: null }, { isTold: true });
    this.show();
  }

  shift(axis: GridAxis, at: number, by: number, key?: unknown): void {
    const active = this.#current;
    if (active?.type === 'label' || !active) return;
    if (this.#isGone && by > 0 && key !== undefined && equals(key, this.#keyOn(axis))) {
      this.#isGone = false;
      this.#moveTo(axis, at);
      return;
    }
    const index = active.type === 'cell' ? active[axis] : indexAxisOf(active.axis) === axis ? active.index : -1;
    if (index < at) return;
    const isGone = by < 0 && index < at - by;
    this.#isGone ||= isGone;
    this.#moveTo(axis, isGone ? at : index + by);
  }

  settle(): void {
    const active = this.#current;
    if (this.#isGone && active) {
      this.clear();
      // Whoever works with keys goes on with what has taken the place.
      const next = this.#limit(active);
      if (this.#hasFocus && next) void this.activate(next);
    } else if (this.#isMoved && active) {
      const currentCell = this.#describe(active);
      this.#told = currentCell;
      this.host.write({ currentCell }, { isTold: true });
    }
    this.#isGone = false;
    this.#isMoved = false;
    this.show();
  }

  focus(): void {
    this.#hasFocus = true;
    const { element } = this;
    if (element) element.focus({ preventScroll: true });
    else this.host.root.focus({ preventScroll: true });
  }

  /** The user has gone elsewhere, so that nothing here takes the focus back. */
  releaseFocus(): void {
    this.#hasFocus = false;
  }

  #moveTo(axis: GridAxis, index: number): void {
    const active = this.#current;
    if (active?.type === 'cell') this.#current = { ...active, [axis]: index };
    else if (active?.type === 'header') this.#current = { ...active, index };
    this.#isMoved = true;
  }

  #keyOn(axis: GridAxis): unknown {
    const told = this.host.read('currentCell');
    return told?.type === 'cell' ? told.keys?.[axis] : told?.type === 'header' ? told.key : undefined;
  }

  /** The same place, or the last one where it is beyond the end. */
  #limit(active: ActiveThing): ActiveThing | undefined {
    const { row, column } = this.host.windows;
    const within = (index: number, { count, end }: typeof row) => Math.min(index, (count < 0 ? end : count) - 1);
    if (active.type !== 'cell') return undefined;
    const place = { row: within(active.row, row), column: within(active.column, column) };
    return place.row < 0 || place.column < 0 ? undefined : { type: 'cell', ...place };
  }

  #isInGrid(element: Element | null): boolean {
    return element !== null && this.host.frame.databody.contains(element) && this.#marked?.contains(element) !== true;
  }

  #enter({ target }: FocusEvent): void {
    this.#hasFocus = true;
    const { root, frame } = this.host;
    // A press on a scroll bar comes here too, and must not take the user to another place.
    const isMeant = target === root || (target === frame.databody && !recentPointer());
    if (!isMeant) return;
    if (this.#current) this.show();
    else if (this.host.cells.size > 0) void this.activate({ type: 'cell', row: 0, column: 0 });
  }

  #leave({ relatedTarget }: FocusEvent): void {
    // A cell that leaves the page takes the focus with it, without going anywhere.
    if (relatedTarget instanceof Node && !this.host.root.contains(relatedTarget)) this.#hasFocus = false;
  }

  #placeOf(target: ActiveThing): GridPlace<number> {
    if (target.type === 'cell') return target;
    if (target.type === 'label') return { row: -1, column: -1 };
    return indexAxisOf(target.axis) === 'row' ? { row: target.index, column: -1 } : { row: -1, column: target.index };
  }

  /** As the option has it. */
  #describe(target: ActiveThing): CurrentCell {
    const { cells, headers } = this.host;
    if (target.type === 'label') return target;
    if (target.type === 'header') {
      const key = headers.at(target.axis, target.index, target.level)?.key;
      return { ...target, ...(key !== undefined && { key }) };
    }
    const { row, column } = target;
    // What has moved out of sight has the keys that it had.
    const told = this.#isMoved ? this.host.read('currentCell') : null;
    const keys = cells.at(row, column)?.keys ?? (told?.type === 'cell' ? told.keys : undefined);
    return { type: 'cell', indexes: { row, column }, ...(keys && { keys }) };
  }

  #find(place: CurrentCell): ActiveThing | undefined {
    const { cells, headers } = this.host;
    if (place.type === 'label') return place;
    if (place.type === 'header') {
      const { axis, key, index, level = 0 } = place;
      const header = headers.of(axis).find((each) => key !== undefined && equals(each.key, key));
      if (header) return { type: 'header', axis, index: header.index, level: header.level };
      return index === undefined ? undefined : { type: 'header', axis, index, level };
    }
    const { keys, indexes } = place;
    for (const cell of keys ? cells.all() : []) {
      if (equals(cell.keys.row, keys?.row) && equals(cell.keys.column, keys?.column)) {
        return { type: 'cell', row: cell.row, column: cell.column };
      }
    }
    const { row, column } = indexes ?? {};
    return row === undefined || column === undefined ? undefined : { type: 'cell', row, column };
  }
}
