import type { GridPlace } from '../../providers/gridContract.ts';
import type { HeaderAxis } from '../contexts.ts';
import type { ActiveItem } from './parts.ts';

export type Direction = 'up' | 'down' | 'back' | 'forward';

/** Structure of the grid in which keys move the user. */
export interface GridShape {
  /** Numbers of rows and columns. Infinite if unknown. */
  readonly counts: GridPlace<number>;
  /** The last row and column that are known to exist. */
  readonly last: GridPlace<number>;
  levels(axis: HeaderAxis): number;
  /** Whether a level of headers has a label in the corner. */
  hasLabel(axis: HeaderAxis, level: number): boolean;
  /** Returns the start and extent of the cell that covers a place. */
  cellAt(place: GridPlace<number>): GridPlace<number> & { readonly rowExtent: number; readonly columnExtent: number };
  headerAt(
    axis: HeaderAxis,
    index: number,
    level: number,
  ): { readonly index: number; readonly extent: number; readonly level: number; readonly depth: number };
}

type Cell = Extract<ActiveItem, { type: 'cell' }>;
type Header = Extract<ActiveItem, { type: 'header' }>;
type Label = Extract<ActiveItem, { type: 'label' }>;

/** Direction from the cells to the headers of each axis. */
const directionsToHeaders: Readonly<Record<HeaderAxis, Direction>> = {
  row: 'back',
  rowEnd: 'forward',
  column: 'up',
  columnEnd: 'down',
};
const opposite: Readonly<Record<Direction, Direction>> = { up: 'down', down: 'up', back: 'forward', forward: 'back' };

const isVertical = (direction: Direction) => direction === 'up' || direction === 'down';

/** Returns the innermost header on the side to which the key leads. */
function leaveCells(from: Cell, direction: Direction, shape: GridShape): ActiveItem | undefined {
  const axis = (['row', 'rowEnd', 'column', 'columnEnd'] as const).find(
    (each) => directionsToHeaders[each] === direction,
  );
  if (!axis || shape.levels(axis) === 0) return undefined;
  const index = isVertical(direction) ? from.column : from.row;
  const level = shape.headerAt(axis, index, shape.levels(axis) - 1).level;
  return { type: 'header', axis, index, level };
}

function moveFromCell(from: Cell, direction: Direction, shape: GridShape): ActiveItem | undefined {
  const { row, column, rowExtent, columnExtent } = shape.cellAt(from);
  const to = {
    up: { row: row - 1, column: from.column },
    down: { row: row + rowExtent, column: from.column },
    back: { row: from.row, column: column - 1 },
    forward: { row: from.row, column: column + columnExtent },
  }[direction];
  const isInside = to.row >= 0 && to.column >= 0 && to.row < shape.counts.row && to.column < shape.counts.column;
  return isInside ? { type: 'cell', ...to } : leaveCells(from, direction, shape);
}

function moveFromHeader(from: Header, direction: Direction, shape: GridShape): ActiveItem | undefined {
  const { axis } = from;
  const isRow = axis === 'row' || axis === 'rowEnd';
  const { index, extent, level, depth } = shape.headerAt(axis, from.index, from.level);
  // A header may span several rows or columns. Users who pass through it stay in the row or column that they came from.
  if (direction === directionsToHeaders[axis]) {
    return level > 0 ? { ...from, level: shape.headerAt(axis, from.index, level - 1).level } : undefined;
  }
  if (direction === opposite[directionsToHeaders[axis]]) {
    if (level + depth < shape.levels(axis)) return { ...from, level: level + depth };
    const [row, column] = isRow ? [from.index, edgeOf(axis, shape)] : [edgeOf(axis, shape), from.index];
    return { type: 'cell', row, column };
  }
  const next = direction === 'down' || direction === 'forward' ? index + extent : index - 1;
  const count = isRow ? shape.counts.row : shape.counts.column;
  if (next >= 0 && next < count) return { ...from, index: next, level };
  return next < 0 && shape.hasLabel(axis, level) ? { type: 'label', axis, level } : undefined;
}

/** Returns the first or last row or column, next to the headers of an axis. */
function edgeOf(axis: HeaderAxis, { last }: GridShape): number {
  if (axis === 'rowEnd') return last.column;
  return axis === 'columnEnd' ? last.row : 0;
}

function moveFromLabel(from: Label, direction: Direction, shape: GridShape): ActiveItem | undefined {
  const { axis, level } = from;
  const isRow = axis === 'row' || axis === 'rowEnd';
  // Labels come before the first header of their level.
  if (direction === (isRow ? 'down' : 'forward')) return { type: 'header', axis, index: 0, level };
  const step = direction === directionsToHeaders[axis] ? -1 : direction === opposite[directionsToHeaders[axis]] ? 1 : 0;
  for (let next = level + step; step !== 0 && next >= 0 && next < shape.levels(axis); next += step) {
    if (shape.hasLabel(axis, next)) return { ...from, level: next };
  }
  // In the start corner, labels of rows are below those of columns.
  if (axis === 'row' && direction === 'up') return innermostLabel('column', shape);
  return axis === 'column' && direction === 'down' ? innermostLabel('row', shape) : undefined;
}

function innermostLabel(axis: HeaderAxis, shape: GridShape): ActiveItem | undefined {
  for (let level = shape.levels(axis) - 1; level >= 0; level--) {
    if (shape.hasLabel(axis, level)) return { type: 'label', axis, level };
  }
  return undefined;
}

/** Returns the target of an arrow key. Undefined at the edges of the grid. */
export function moveItem(from: ActiveItem, direction: Direction, shape: GridShape): ActiveItem | undefined {
  if (from.type === 'cell') return moveFromCell(from, direction, shape);
  return from.type === 'header' ? moveFromHeader(from, direction, shape) : moveFromLabel(from, direction, shape);
}
