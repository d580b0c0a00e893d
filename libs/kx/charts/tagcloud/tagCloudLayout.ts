import type { Dimension } from '../../plx/geom/dimension.ts';

export interface WordPlace {
  /** Center of the word. */
  readonly x: number;
  readonly y: number;
}

export interface WordLayout {
  /** Factor by which all words shrink, so that all of them fit. */
  readonly scale: number;
  readonly places: readonly WordPlace[];
}

type Size = Readonly<Dimension>;
interface Box extends WordPlace, Size {}

const SMALLEST_FONT = 12;
const GAP = { x: 12, y: 4 } as const;
/** Number of steps in the search for the largest scale at which the rows fit. */
const STEPS = 12;

/** Returns a function that calculates font sizes. The largest value gets `ratio` times the smallest size. */
export function getFontSizeFunc(min: number, max: number, ratio: number): (value: number) => number {
  const extent = max - min;
  return (value) => SMALLEST_FONT * (extent > 0 ? 1 + ((ratio - 1) * (value - min)) / extent : (1 + ratio) / 2);
}

function breakRows(sizes: readonly Size[], width: number): readonly (readonly number[])[] {
  const rows: number[][] = [];
  let usedWidth = Number.POSITIVE_INFINITY;
  sizes.forEach(({ w }, index) => {
    if (usedWidth + w > width) {
      rows.push([]);
      usedWidth = 0;
    }
    rows.at(-1)?.push(index);
    usedWidth += w + GAP.x;
  });
  return rows;
}

/** Places the words in centered rows, in their order. */
export function rectangleLayout(space: Size, sizes: readonly Size[], isRightToLeft: boolean): WordLayout {
  const arrange = (scale: number) => {
    const scaled = sizes.map(({ w, h }) => ({ w: w * scale, h: h * scale }));
    const rows = breakRows(scaled, space.w).map((indices) => {
      const words = indices.map((index) => ({ index, ...(scaled[index] ?? { w: 0, h: 0 }) }));
      const width = words.reduce((sum, { w }) => sum + w + GAP.x, -GAP.x);
      return { words, width, height: Math.max(...words.map(({ h }) => h)) };
    });
    const height = rows.reduce((sum, row) => sum + row.height + GAP.y, -GAP.y);
    return { scale, rows, height, fits: height <= space.h && rows.every(({ width }) => width <= space.w) };
  };
  let best = arrange(1);
  if (!best.fits) {
    let [low, high] = [0, 1];
    for (let step = 0; step < STEPS; step++) {
      const attempt = arrange((low + high) / 2);
      if (attempt.fits) [best, low] = [attempt, attempt.scale];
      else high = attempt.scale;
    }
  }
  const places: WordPlace[] = [];
  let y = (space.h - best.height) / 2;
  for (const { words, width, height } of best.rows) {
    let x = (space.w - width) / 2;
    for (const { index, w } of words) {
      places[index] = { x: isRightToLeft ? space.w - x - w / 2 : x + w / 2, y: y + height / 2 };
      x += w + GAP.x;
    }
    y += height + GAP.y;
  }
  return { scale: best.scale, places };
}

const overlaps = (one: Box, other: Box) =>
  Math.abs(one.x - other.x) < (one.w + other.w) / 2 + GAP.x / 2 && Math.abs(one.y - other.y) < (one.h + other.h) / 2;

/** Places the largest word in the center, and the others around it as close as possible. */
export function cloudLayout(space: Size, sizes: readonly Size[]): WordLayout {
  if (sizes.length === 0) return { scale: 1, places: [] };
  const aspect = space.h > 0 ? space.w / space.h : 1;
  const boxes: Box[] = [];
  const placed: Box[] = [];
  const order = [...sizes.keys()].sort((a, b) => (sizes[b]?.h ?? 0) - (sizes[a]?.h ?? 0));
  // The words are placed along a spiral. The search for each one starts a full turn before the position of the previous
  // one, because there is hardly any space left further inside.
  let previousAngle = 0;
  for (const index of order) {
    const { w, h } = sizes[index] ?? { w: 0, h: 0 };
    let angle = Math.max(0, previousAngle - 2 * Math.PI);
    let box: Box;
    do {
      const radius = 1.5 * angle;
      box = { x: radius * Math.cos(angle) * aspect, y: radius * Math.sin(angle), w, h };
      angle += 0.2;
    } while (placed.some((other) => overlaps(box, other)));
    previousAngle = angle;
    placed.push(box);
    boxes[index] = box;
  }
  const left = Math.min(...boxes.map(({ x, w }) => x - w / 2));
  const right = Math.max(...boxes.map(({ x, w }) => x + w / 2));
  const top = Math.min(...boxes.map(({ y, h }) => y - h / 2));
  const bottom = Math.max(...boxes.map(({ y, h }) => y + h / 2));
  const scale = Math.min(1, space.w / (right - left), space.h / (bottom - top));
  const places = boxes.map(({ x, y }) => ({
    x: space.w / 2 + (x - (left + right) / 2) * scale,
    y: space.h / 2 + (y - (top + bottom) / 2) * scale,
  }));
  return { scale, places };
}
