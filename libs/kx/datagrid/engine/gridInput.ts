import { handleActionablePrevTab, handleActionableTab } from '../../collections/common/tabCycle.ts';
import { isMetaKeyPressed } from '../../kernel/dom/domUtils.ts';
import { isWrittenInto } from '../../kernel/dom/isWrittenInto.ts';
import { getLogicalChildPopup } from '../../kernel/dom/logicalTree.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import type { GridPlace } from '../../providers/older/gridContract.ts';
import type { GridActive } from './gridActive.ts';
import type { GridEditing } from './gridEditing.ts';
import type { GridSorting } from './gridSorting.ts';
import type { GridHost } from './host.ts';
import { type Direction, type GridShape, moveThing } from './moves.ts';
import type { ActiveThing, GridPart } from './parts.ts';
import { indexAxisOf } from './types.ts';

/** How long the focus may be on its way to another place in the grid, in milliseconds. */
const leave = 100;

/** Turns keys into what they mean in a grid. */
export class GridInput implements GridPart {
  #leaving: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly host: GridHost,
    private readonly active: GridActive,
    private readonly editing: GridEditing,
    private readonly sorting: GridSorting,
  ) {}

  attach(ended: AbortSignal): void {
    const { root } = this.host;
    const handleKey = (event: KeyboardEvent) => {
      if (event.defaultPrevented || !this.#handleKey(event)) return;
      event.preventDefault();
      event.stopPropagation();
    };
    root.addEventListener('keydown', handleKey, { signal: ended });
    root.addEventListener('focusout', (event) => this.#handleBlur(event), { signal: ended });
    ended.addEventListener('abort', () => clearTimeout(this.#leaving));
  }

  #handleKey(event: KeyboardEvent): boolean {
    const { editing, active } = this;
    const { key, shiftKey } = event;
    if (editing.cell) return this.#handleKeyInEdit(event);
    if (editing.isInControls) {
      const { element } = active;
      if (key === 'Tab' && element) return (shiftKey ? handleActionablePrevTab : handleActionableTab)(event, element);
      if (key !== 'Escape' && key !== 'F2') return false;
      editing.leaveControls();
      return true;
    }
    if (isWrittenInto(event.target)) return false;
    const { current } = active;
    if (!current) return false;
    if (!this.host.tell('keydown', event, { cell: active.element })) return true;
    const direction = directionOf(key);
    if (direction) return this.#handleArrow(event, current, direction);
    return this.#handleCommand(event, current);
  }

  #handleKeyInEdit(event: KeyboardEvent): boolean {
    const { editing } = this;
    const { key, shiftKey, target } = event;
    if (key === 'Escape' || key === 'F2') {
      void editing.end({ isCancelled: key === 'Escape', event });
      return true;
    }
    const isEnter = key === 'Enter' && !(target instanceof HTMLTextAreaElement);
    if (key !== 'Tab' && !isEnter) return false;
    const direction: Direction = isEnter ? (shiftKey ? 'up' : 'down') : shiftKey ? 'back' : 'forward';
    void this.#leaveEditTo(direction, event);
    return true;
  }

  async #leaveEditTo(direction: Direction, event: Event): Promise<void> {
    const { current } = this.active;
    if (!(await this.editing.end({ event })) || !current) return;
    const target = moveThing(current, direction, this.#shape);
    if (target?.type === 'cell') await this.active.activate(target, { event });
    else this.active.focus();
  }

  #handleArrow(event: KeyboardEvent, current: ActiveThing, direction: Direction): boolean {
    const { selection } = this.host.parts;
    if (event.shiftKey && current.type === 'cell' && selection.unit !== 'none') {
      const from = selection.frontier ?? current;
      const target = moveThing({ type: 'cell', ...placeOf(from) }, direction, this.#shape);
      if (target?.type === 'cell') {
        selection.frontier = placeOf(target);
        selection.extendTo(selection.frontier, event);
        void this.host.parts.viewport.reveal(selection.frontier);
      }
      return true;
    }
    const target = isMetaKeyPressed(event)
      ? this.#findEnd(current, direction)
      : moveThing(current, direction, this.#shape);
    if (target) void this.#go(target, event);
    return true;
  }

  /** The last cell of the row or column, in that direction. */
  #findEnd(current: ActiveThing, direction: Direction): ActiveThing | undefined {
    if (current.type !== 'cell') return moveThing(current, direction, this.#shape);
    const { counts } = this.#shape;
    const last = { row: Number.isFinite(counts.row) ? counts.row - 1 : current.row, column: counts.column - 1 };
    const to = {
      up: { row: 0, column: current.column },
      down: { row: last.row, column: current.column },
      back: { row: current.row, column: 0 },
      forward: { row: current.row, column: last.column },
    }[direction];
    return { type: 'cell', ...to };
  }

  async #go(target: ActiveThing, event: Event): Promise<void> {
    const { selection } = this.host.parts;
    selection.frontier = undefined;
    if (!(await this.active.activate(target, { event }))) return;
    if (target.type === 'cell' && selection.unit !== 'none' && selection.ranges.length <= 1) {
      selection.select(placeOf(target), { event });
    }
  }

  #handleCommand(event: KeyboardEvent, current: ActiveThing): boolean {
    const { editing, host, sorting } = this;
    const { key, shiftKey } = event;
    const isMeta = isMetaKeyPressed(event);
    const header = current.type === 'header' ? host.headers.at(current.axis, current.index, current.level) : undefined;
    if (isMeta && key.length === 1 && key !== ' ') return this.#handleShortcut(event, key.toLowerCase());
    if (key === ' ' && (isMeta || shiftKey || header)) return this.#selectAlong(event, current);
    if (key === 'Home' || key === 'End') {
      const target = this.#findEnd(current, key === 'Home' ? 'back' : 'forward');
      if (target) void this.#go(target, event);
      return true;
    }
    if (key === 'Enter' && header) {
      if (!sorting.toggleGroup(header)) sorting.toggle(header, event);
      return true;
    }
    if (key === 'Enter' || key === 'F2') {
      if (current.type !== 'cell' || !editing.canEdit) return editing.enterControls();
      if (!editing.isEditable) editing.setEditable(true, event);
      void editing.begin(event);
      return true;
    }
    if (key === 'Escape' && host.parts.transfer.cancel()) return true;
    if (key === 'Escape' && editing.isEditable) {
      editing.setEditable(false, event);
      return true;
    }
    const isText = key.length === 1 && !isMeta && !event.altKey && key !== ' ';
    // The key itself writes into the field that opens.
    if (isText && editing.isEditable && current.type === 'cell') void editing.begin(event, { isOverwriting: true });
    return false;
  }

  #handleShortcut(event: KeyboardEvent, letter: string): boolean {
    const { selection, transfer } = this.host.parts;
    switch (letter) {
      case 'a':
        selection.selectAll(event);
        return selection.isMultiple;
      case 'x':
        return transfer.take('cut', event);
      case 'c':
        return transfer.take('copy', event);
      case 'v':
        return transfer.paste(event);
      case 'd':
        return transfer.fill('down', event);
      case 'r':
        return transfer.fill('end', event);
      default:
        return false;
    }
  }

  /** Whole rows or columns: of the active cell, or under the active header. */
  #selectAlong(event: KeyboardEvent, current: ActiveThing): boolean {
    const { selection } = this.host.parts;
    if (current.type === 'cell') {
      const axis = event.shiftKey ? 'row' : 'column';
      selection.selectAlong(axis, current[axis], current[axis], { event });
    } else if (current.type === 'header') {
      const { extent = 1, index = current.index } =
        this.host.headers.at(current.axis, current.index, current.level) ?? {};
      selection.selectAlong(indexAxisOf(current.axis), index, index + extent - 1, { event });
    }
    return true;
  }

  #handleBlur({ relatedTarget }: FocusEvent): void {
    const { root } = this.host;
    if (relatedTarget instanceof Node && root.contains(relatedTarget)) return;
    clearTimeout(this.#leaving);
    this.#leaving = setTimeout(() => {
      // What opens out of a cell belongs to it, such as a calendar.
      if (root.contains(document.activeElement) || getLogicalChildPopup(root)) return;
      this.editing.leaveControls();
      if (this.editing.cell) void this.editing.end();
    }, leave);
  }

  get #shape(): GridShape {
    const { windows, headers, cells, source } = this.host;
    const countOf = (axis: 'row' | 'column') => {
      const { count, end, isAtEnd } = windows[axis];
      if (isAtEnd) return end;
      return count >= 0 && source?.getCountPrecision(axis) !== 'estimate' ? count : Number.POSITIVE_INFINITY;
    };
    return {
      counts: { row: countOf('row'), column: countOf('column') },
      levels: (axis) => headers.levelCount(axis),
      cellAt: ({ row, column }) => cells.at(row, column) ?? { row, column, rowExtent: 1, columnExtent: 1 },
      headerAt: (axis, index, level) =>
        headers.at(axis, index, level) ?? { index, extent: 1, level: Math.max(0, level), depth: 1 },
    };
  }
}

const placeOf = ({ row, column }: GridPlace<number>): GridPlace<number> => ({ row, column });

function directionOf(key: string): Direction | undefined {
  const isRtl = getReadingDirection() === 'rtl';
  if (key === 'ArrowUp') return 'up';
  if (key === 'ArrowDown') return 'down';
  if (key === 'ArrowLeft') return isRtl ? 'forward' : 'back';
  return key === 'ArrowRight' ? (isRtl ? 'back' : 'forward') : undefined;
}
