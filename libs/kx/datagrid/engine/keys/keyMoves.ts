import { getReadingDirection } from '../../../kernel/dom/readingDirection.ts';
import { equals } from '../../../kernel/keyUtils.ts';
import type { GridAxis, GridPlace } from '../../../providers/gridContract.ts';
import type { HeaderAxis } from '../../contexts.ts';
import { findStart } from '../active/currentCell.ts';
import { wholeLines } from '../cellRanges.ts';
import type { GridActive } from '../gridActive.ts';
import type { GridEditing } from '../gridEditing.ts';
import type { GridHost } from '../host.ts';
import { type Direction, type GridShape, moveItem } from '../moves.ts';
import type { ActiveItem } from '../parts.ts';
import { type GridCell, indexAxisOf } from '../types.ts';
import { findRunEdge } from './runEdge.ts';

const steps = { up: -1, down: 1, back: -1, forward: 1 } as const;

const axisOf = (direction: Direction): GridAxis => (direction === 'up' || direction === 'down' ? 'row' : 'column');

const placeOf = ({ row, column }: GridPlace<number>): GridPlace<number> => ({ row, column });

/** Whether a cell has visible content. */
const isFilled = ({ element }: GridCell) => element.childElementCount > 0 || element.textContent.trim() !== '';

/**
 * Moves the user between cells, headers and labels, together with the selection. Each method returns whether that was
 * possible.
 */
export class KeyMoves {
  /** Last target inside a merged cell or header, such as its third row. The next key continues from there. */
  #inside: { readonly item: ActiveItem; readonly place: ActiveItem } | undefined;
  /**
   * Cell that couldn't be fetched when the user wanted to continue typing there, and the cell that the user came from.
   */
  #missed: { readonly from: ActiveItem | undefined; readonly target: ActiveItem } | undefined;

  constructor(
    private readonly host: GridHost,
    private readonly active: GridActive,
    private readonly editing: GridEditing,
    /** Makes the next keys wait until the user has arrived. */
    private readonly holdKeys: (arrival: Promise<boolean>) => void,
  ) {}

  step(direction: Direction, event: Event): boolean {
    const { destination } = this.active;
    const from = this.#inside?.item === destination ? this.#inside?.place : destination;
    return this.#moveTo(from && moveItem(from, direction, this.#shape), event, direction);
  }

  /**
   * Repeats the last move to a cell to edit if it has failed. Returns false if there is nothing to repeat. Typed text
   * then belongs to the current cell.
   */
  resume(event: Event): boolean {
    const missed = this.#missed;
    this.#missed = undefined;
    if (!missed || !equals(missed.from, this.active.current)) return false;
    this.holdKeys(this.#continueTypingIn(missed.target, event));
    return true;
  }

  /**
   * Moves to the next edge between filled and empty cells. If there is no such edge among the drawn cells, moves to the
   * end of the data.
   */
  toRunEdge(direction: Direction, event: Event): boolean {
    const { current } = this.active;
    if (current?.type !== 'cell') return this.step(direction, event);
    const axis = axisOf(direction);
    const { cells } = this.host;
    const filledAt = (index: number) => {
      const cell = axis === 'row' ? cells.at(index, current.column) : cells.at(current.row, index);
      return cell && isFilled(cell);
    };
    const step = steps[direction];
    const edge = findRunEdge(current[axis], step, filledAt) ?? (step < 0 ? 0 : this.#lastOf(axis));
    return edge === current[axis] ? this.step(direction, event) : this.#moveTo({ ...current, [axis]: edge }, event);
  }

  /** Moves to the first or last row or column. */
  toEnd(axis: GridAxis, isLast: boolean, event: Event): boolean {
    const { current } = this.active;
    const index = isLast ? this.#lastOf(axis) : 0;
    if (current?.type === 'cell') return this.#moveTo({ ...current, [axis]: index }, event);
    return (
      current?.type === 'header' && indexAxisOf(current.axis) === axis && this.#moveTo({ ...current, index }, event)
    );
  }

  toCorner(isLast: boolean, event: Event): boolean {
    const target = isLast ? { row: this.#lastOf('row'), column: this.#lastOf('column') } : { row: 0, column: 0 };
    return this.#moveTo({ type: 'cell', ...target }, event);
  }

  /** Moves to the first visible cell. */
  scrollIntoView(event: Event): boolean {
    const { windows, parts } = this.host;
    const [row, column] = [windows.row.indexAt(parts.viewport.top), windows.column.indexAt(parts.viewport.left)];
    return this.#moveTo({ type: 'cell', row, column }, event);
  }

  /** Moves from a cell to the innermost header of its row or column. */
  toHeader(axis: HeaderAxis, event: Event): boolean {
    const { current } = this.active;
    const { headers } = this.host;
    if (current?.type !== 'cell' || headers.levelCount(axis) === 0) return false;
    const index = current[indexAxisOf(axis)];
    const level = headers.at(axis, index)?.level ?? headers.levelCount(axis) - 1;
    return this.#moveTo({ type: 'header', axis, index, level }, event);
  }

  /** Extends the selection by one step, from the active cell or header. */
  extend(direction: Direction, event: Event): boolean {
    const { current } = this.active;
    const { selection, viewport } = this.host.parts;
    if (current?.type === 'header') return this.#extendAlong(current, direction, event);
    if (current?.type !== 'cell') return false;
    const corner = selection.extendBy(axisOf(direction), steps[direction], this.#shape.counts, event);
    if (corner) void viewport.reveal(corner);
    return true;
  }

  /** Extends a selection of whole rows or columns, from the active header. */
  #extendAlong(
    { axis, index, level }: Extract<ActiveItem, { type: 'header' }>,
    direction: Direction,
    event: Event,
  ): boolean {
    const { selection, viewport, texts } = this.host.parts;
    const indexAxis = indexAxisOf(axis);
    if (axisOf(direction) !== indexAxis) return false;
    const frontier = selection.frontier?.[indexAxis] ?? index;
    const headerAt = (at: number) => this.#shape.headerAt(axis, at, level);
    const { index: first, extent } = headerAt(frontier);
    const next = steps[direction] < 0 ? first - 1 : first + extent;
    if (next < 0 || next >= this.#shape.counts[indexAxis]) return true;
    const [from, to] = [headerAt(index), headerAt(next)];
    selection.frontier = { row: -1, column: -1, [indexAxis]: next };
    const last = Math.max(from.index + from.extent, to.index + to.extent) - 1;
    const range = wholeLines(indexAxis, Math.min(from.index, to.index), last);
    selection.set([...selection.ranges.slice(0, -1), range], event);
    texts.announce(indexAxis === 'row' ? 'accessibleRowSelected' : 'accessibleColumnSelected', {
      [indexAxis]: next + 1,
    });
    void viewport.reveal(selection.frontier);
    return true;
  }

  #moveTo(target: ActiveItem | undefined, event: Event, direction?: Direction): boolean {
    if (this.editing.cell) {
      this.holdKeys(this.#leaveEdit(target, event));
      return true;
    }
    if (!target) return false;
    this.holdKeys(this.#activate(target, event, direction));
    return true;
  }

  async #leaveEdit(target: ActiveItem | undefined, event: Event): Promise<boolean> {
    const before = this.active.current;
    const { isAway } = this.editing;
    let arrival: Promise<boolean> | undefined;
    // After a step to another column, the text still belongs in the row that has left the page.
    const staysInRow = isAway && before?.type === 'cell' && target?.type === 'cell' && target.row === before.row;
    const onEnd = () => {
      const { leftCell } = this.editing;
      if (target?.type !== 'cell') {
        this.active.focus();
        return;
      }
      if (!staysInRow) this.active.expectKeys();
      arrival = this.#continueTypingIn(target, event);
      const neighbor = this.host.cells.at(target.row, target.column);
      if (staysInRow && leftCell && neighbor) this.editing.continueInLeftRow(leftCell, neighbor);
    };
    if (!(await this.editing.end({ event, onEnd }))) return false;
    if (!arrival) return true;
    if (!(await arrival)) return false;
    // On touch screens, editing continues in the next cell, so that the on-screen keyboard doesn't close and open
    // again.
    const isTouch = matchMedia('(pointer: coarse)').matches;
    if (isTouch && !staysInRow && !equals(before, this.active.current))
      await this.editing.begin(event, { isOverwriting: true });
    return true;
  }

  async #continueTypingIn(target: ActiveItem, event: Event): Promise<boolean> {
    const hasArrived = await this.#activate(target, event);
    if (!hasArrived && !findStart(this.host, target)) this.#missed = { from: this.active.current, target };
    return hasArrived;
  }

  /** Returns whether the user has arrived. */
  async #activate(target: ActiveItem, event: Event, direction?: Direction): Promise<boolean> {
    const { selection } = this.host.parts;
    const before = this.active.current;
    this.editing.forgetInterrupted();
    const { frontier } = selection;
    selection.frontier = undefined;
    if (!(await this.active.activate(target, { event }))) {
      // The target may be another part of the same merged cell or header, which was only partly drawn.
      const isInside = before !== undefined && equals(findStart(this.host, target), this.active.current);
      const nextTarget = direction && isInside ? moveItem(target, direction, this.#shape) : undefined;
      // If a listener objected, the selection keeps its moving corner.
      if (!isInside && equals(before, this.active.current)) selection.frontier = frontier;
      return nextTarget ? this.#activate(nextTarget, event, direction) : isInside;
    }
    const { current } = this.active;
    // Rows may have been inserted or removed in the meantime.
    const hasArrived = current !== undefined && equals(findStart(this.host, target), current);
    this.#inside = hasArrived ? { item: current, place: target } : undefined;
    selection.followKeys(current?.type === 'cell' ? placeOf(current) : undefined, before, event);
    return true;
  }

  #lastOf(axis: GridAxis): number {
    const count = this.#countOf(axis);
    return (Number.isFinite(count) ? count : this.host.windows[axis].end) - 1;
  }

  #countOf(axis: GridAxis): number {
    const { windows, source, parts } = this.host;
    const { count, end, isAtEnd } = windows[axis];
    if (isAtEnd) return end;
    const isKnown = count >= 0 && source?.getCountPrecision(axis) !== 'estimate';
    return isKnown ? parts.viewport.limitOf(axis) : Number.POSITIVE_INFINITY;
  }

  get #shape(): GridShape {
    const { headers, cells, parts } = this.host;
    return {
      counts: { row: this.#countOf('row'), column: this.#countOf('column') },
      last: { row: this.#lastOf('row'), column: this.#lastOf('column') },
      levels: (axis) => headers.levelCount(axis),
      hasLabel: (axis, level) => parts.blocks.contextOfLabel(axis, level) !== undefined,
      cellAt: ({ row, column }) => cells.at(row, column) ?? { row, column, rowExtent: 1, columnExtent: 1 },
      headerAt: (axis, index, level) =>
        headers.at(axis, index, level) ?? { index, extent: 1, level: Math.max(0, level), depth: 1 },
    };
  }
}

/** Converts the side to which an arrow key points. The result depends on the reading direction. */
export function directionOf(side: 'left' | 'right'): Direction {
  return (side === 'left') === (getReadingDirection() === 'rtl') ? 'forward' : 'back';
}
