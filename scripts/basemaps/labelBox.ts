import type { MapBox } from '../../libs/kx/thematic-map/baseMapRecord.ts';
import type { Polygon, Ring } from './atlas.ts';
import { boxAround } from './outlines.ts';

/** Precision of the search: the area is divided into this many columns and rows. */
const cells = 48;

/** Counts how often a line to the west of the point crosses the ring. If the number is odd, the point is inside. */
export const isInside = (ring: Ring, x: number, y: number) =>
  ring.reduce((inside, [x2, y2], index) => {
    const [x1, y1] = ring.at(index - 1) ?? [x2, y2];
    return y1 > y !== y2 > y && x > x1 + ((y - y1) / (y2 - y1)) * (x2 - x1) ? !inside : inside;
  }, false);

/** Finds the largest box inside an area. Names are written horizontally, so high and narrow boxes count for less. */
export function findLabelBox([edge = [], ...holes]: Polygon): MapBox {
  const around = boxAround(edge);
  const [left, top, width, height] = around;
  const [wide, high] = [width / cells, height / cells];
  const isLand = (column: number, row: number) => {
    const [x, y] = [left + column * wide, top + row * high];
    return isInside(edge, x, y) && !holes.some((hole) => isInside(hole, x, y));
  };
  const corners = Array.from({ length: cells + 1 }, (_, row) =>
    Array.from({ length: cells + 1 }, (_, column) => isLand(column, row)),
  );

  let best: { readonly score: number; readonly box: MapBox } = { score: 0, box: around };
  /** For each column, the number of consecutive land corners from the current row to the north. */
  const depths = Array.from({ length: cells + 1 }, () => 0);
  for (const [row, line] of corners.entries()) {
    for (const [column, land] of line.entries()) depths[column] = land ? (depths[column] ?? 0) + 1 : 0;
    for (let first = 0; first <= cells; first++) {
      let depth = Number.POSITIVE_INFINITY;
      for (let last = first; last <= cells; last++) {
        depth = Math.min(depth, depths[last] ?? 0);
        if (depth < 2) break;
        const [w, h] = [(last - first) * wide, (depth - 1) * high];
        const score = w * h * Math.min(1, w / h);
        if (score > best.score) best = { score, box: [left + first * wide, top + (row - depth + 1) * high, w, h] };
      }
    }
  }
  const [x, y, w, h] = best.box;
  return [Math.round(x), Math.round(y), Math.floor(w), Math.floor(h)];
}
