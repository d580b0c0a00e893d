import type { MapBox } from '../../libs/kx/thematic-map/baseMapRecord.ts';
import type { Polygon, Ring } from './atlas.ts';
import { boxAround } from './outlines.ts';

/** Precision of the search: the area is divided into this many columns and rows. */
const cellCount = 48;

/** Counts how often a line to the west of the point crosses the ring. If the number is odd, the point is inside. */
export const isInside = (ring: Ring, x: number, y: number) =>
  ring.reduce((inside, [x2, y2], index) => {
    const [x1, y1] = ring.at(index - 1) ?? [x2, y2];
    return y1 > y !== y2 > y && x > x1 + ((y - y1) / (y2 - y1)) * (x2 - x1) ? !inside : inside;
  }, false);

/** Finds the largest box inside an area. Names are written horizontally, so high and narrow boxes count for less. */
export function findLabelBox([edge = [], ...holes]: Polygon): MapBox {
  const areaBox = boxAround(edge);
  const [left, top, width, height] = areaBox;
  const [cellWidth, cellHeight] = [width / cellCount, height / cellCount];
  const isLand = (column: number, row: number) => {
    const [x, y] = [left + column * cellWidth, top + row * cellHeight];
    return isInside(edge, x, y) && !holes.some((hole) => isInside(hole, x, y));
  };
  const corners = Array.from({ length: cellCount + 1 }, (_, row) =>
    Array.from({ length: cellCount + 1 }, (_, column) => isLand(column, row)),
  );

  let best: { readonly score: number; readonly box: MapBox } = { score: 0, box: areaBox };
  /** For each column, the number of consecutive land corners from the current row to the north. */
  const depths = Array.from({ length: cellCount + 1 }, () => 0);
  for (const [row, line] of corners.entries()) {
    for (const [column, isLandHere] of line.entries()) depths[column] = isLandHere ? (depths[column] ?? 0) + 1 : 0;
    for (let firstColumn = 0; firstColumn <= cellCount; firstColumn++) {
      let depth = Number.POSITIVE_INFINITY;
      for (let lastColumn = firstColumn; lastColumn <= cellCount; lastColumn++) {
        depth = Math.min(depth, depths[lastColumn] ?? 0);
        if (depth < 2) break;
        const [w, h] = [(lastColumn - firstColumn) * cellWidth, (depth - 1) * cellHeight];
        const score = w * h * Math.min(1, w / h);
        if (score > best.score)
          best = { score, box: [left + firstColumn * cellWidth, top + (row - depth + 1) * cellHeight, w, h] };
      }
    }
  }
  const [x, y, w, h] = best.box;
  return [Math.round(x), Math.round(y), Math.floor(w), Math.floor(h)];
}
