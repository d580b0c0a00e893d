import { isMotionReduced } from '../../kernel/animation/motion.ts';
import { play } from '../../kernel/animation/play.ts';
import type { GridHost } from './host.ts';
import { type GridCell, type GridHeader, headerAxes } from './types.ts';

/** Of what moves, and how long it takes. */
const duration = '240ms';
const comes = 'cubic-bezier(0.2, 0.8, 0.2, 1)';

/**
 * Remembers where the rows stand that the user sees. Returns what is called once they have another place: it moves each there by its
 * key, and lets those appear that are new. Rows below groups of headers don't move, since the groups can't follow.
 */
export function watchRows(host: GridHost, timingFunction = comes): () => void {
  if (isMotionReduced() || host.headers.levelCount('row') > 1 || host.headers.levelCount('rowEnd') > 1) return () => {};
  const before = new Map<unknown, number>();
  for (const { keys, row } of host.cells.all()) {
    const place = placeOf(host, row);
    const other = before.get(keys.row);
    // Rows without a key of their own can't be told apart.
    before.set(keys.row, other === undefined || other === place ? place : Number.NaN);
  }
  return () => {
    const { viewport } = host.parts;
    const moves: Promise<unknown>[] = [];
    const move = (element: HTMLElement, key: unknown, row: number) => {
      const to = placeOf(host, row);
      const size = host.windows.row.sizeOf(row);
      const from = before.get(key);
      if (Number.isNaN(from)) return;
      const isInSight = (place: number) => place + size > 0 && place < viewport.height;
      if (!isInSight(to) && !(from !== undefined && isInSight(from))) return;
      // Those that come from far off begin just outside.
      const way = from === undefined ? 0 : Math.max(-size, Math.min(from, viewport.height)) - to;
      if (from !== undefined && Math.abs(way) < 1) return;
      const frames = from === undefined ? { opacity: ['0', '1'] as const } : { transform: slide(way) };
      moves.push(play(element, frames, { duration, timingFunction }).then((ended) => ended.drop()));
    };
    for (const cell of host.cells.all()) if (isColumnInSight(host, cell)) move(cell.element, cell.keys.row, cell.row);
    for (const header of rowHeadersOf(host)) move(header.element, keyOf(host, header), header.index);
    if (moves.length > 0) void host.tasks.during('moving rows', () => Promise.all(moves));
  };
}

const slide = (way: number) => [`translateY(${way}px)`, 'translateY(0)'] as const;

const placeOf = ({ windows, parts }: GridHost, row: number) => windows.row.placeOf(row) - parts.viewport.top;

const rowHeadersOf = ({ headers }: GridHost) =>
  headerAxes.filter((axis) => axis.startsWith('row')).flatMap((axis) => headers.of(axis));

/** Headers may have keys of their own. */
const keyOf = ({ cells, windows }: GridHost, { index, key }: GridHeader): unknown =>
  cells.at(index, windows.column.first)?.keys.row ?? key;

function isColumnInSight({ windows, parts }: GridHost, { column, columnExtent }: GridCell): boolean {
  const { left, width } = parts.viewport;
  return windows.column.placeOf(column + columnExtent) > left && windows.column.placeOf(column) < left + width;
}
