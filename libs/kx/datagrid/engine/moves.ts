import type { GridPlace } from '../../providers/older/gridContract.ts';
import type { HeaderAxis } from '../contexts.ts';
import type { ActiveThing } from './parts.ts';

export type Direction = 'up' | 'down' | 'back' | 'forward';

/** What the keys move through. */
export interface GridShape {
  /** Infinite while nobody knows. */
  readonly counts: GridPlace<number>;
  levels(axis: HeaderAxis): number;
  /** How many rows and columns the cell at a place covers, and where it begins. */
  cellAt(place: GridPlace<number>): GridPlace<number> & { readonly rowExtent: number; readonly columnExtent: number };
  headerAt(
    axis: HeaderAxis,
    index: number,
    level: number,
  ): { readonly index: number; readonly extent: number; readonly level: number; readonly depth: number };
}

type Cell = Extract<ActiveThing, { type: 'cell' }>;
type Header = Extract<ActiveThing, { type: 'header' }>;

/** Where the headers of an axis lie, seen from the cells. */
const away: Readonly<Record<HeaderAxis, Direction>> = {
  row: 'back',
  rowEnd: 'forward',
  column: 'up',
  columnEnd: 'down',
};
const opposite: Readonly<Record<Direction, Direction>> = { up: 'down', down: 'up', back: 'forward', forward: 'back' };

const isAlongRows = (direction: Direction) => direction === 'up' || direction === 'down';

/** The innermost header, on the side towards which the key leads. */
function leaveCells(from: Cell, direction: Direction, shape: GridShape): ActiveThing | undefined {
  const axis = (['row', 'rowEnd', 'column', 'columnEnd'] as const).find((each) => away[each] === direction);
  if (!axis || shape.levels(axis) === 0) return undefined;
  const index = isAlongRows(direction) ? from.column : from.row;
  const level = shape.headerAt(axis, index, shape.levels(axis) - 1).level;
  return { type: 'header', axis, index, level };
}

function moveFromCell(from: Cell, direction: Direction, shape: GridShape): ActiveThing | undefined {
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

function moveFromHeader(from: Header, direction: Direction, shape: GridShape): ActiveThing | undefined {
  const { axis } = from;
  const isRow = axis === 'row' || axis === 'rowEnd';
  const { index, extent, level, depth } = shape.headerAt(axis, from.index, from.level);
  if (direction === away[axis]) {
    return level > 0 ? { ...from, index, level: shape.headerAt(axis, index, level - 1).level } : undefined;
  }
  if (direction === opposite[away[axis]]) {
    if (level + depth < shape.levels(axis)) return { ...from, index, level: level + depth };
    const last = { row: shape.counts.row - 1, column: shape.counts.column - 1 };
    if (axis === 'row') return { type: 'cell', row: index, column: 0 };
    if (axis === 'column') return { type: 'cell', row: 0, column: index };
    return isRow ? { type: 'cell', row: index, column: last.column } : { type: 'cell', row: last.row, column: index };
  }
  const next = direction === 'down' || direction === 'forward' ? index + extent : index - 1;
  const count = isRow ? shape.counts.row : shape.counts.column;
  if (next >= 0 && next < count) return { ...from, index: next, level };
  return next < 0 ? { type: 'label', axis, level } : undefined;
}

/** Where an arrow key leads. Undefined at the edges of the grid. */
export function moveThing(from: ActiveThing, direction: Direction, shape: GridShape): ActiveThing | undefined {
  if (from.type === 'cell') return moveFromCell(from, direction, shape);
  if (from.type === 'header') return moveFromHeader(from, direction, shape);
  const isRow = from.axis === 'row' || from.axis === 'rowEnd';
  // Labels stand before the first header of their level.
  if (direction === (isRow ? 'down' : 'forward'))
    return { type: 'header', axis: from.axis, index: 0, level: from.level };
  const step = direction === away[from.axis] ? -1 : direction === opposite[away[from.axis]] ? 1 : 0;
  const level = from.level + step;
  return step !== 0 && level >= 0 && level < shape.levels(from.axis) ? { ...from, level } : undefined;
}
