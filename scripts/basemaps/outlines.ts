import type { MapBox } from '../../libs/kx/thematic-map/baseMapRecord.ts';
import { MapProjections } from '../../libs/kx/thematic-map/projections.ts';
import { mergePolygons, type Polygon, type Position, type Ring, simplify, type Topology } from './atlas.ts';
import type { Piece } from './owners.ts';

/** Minimum size of the triangle between a corner and its neighbors, in square units. Smaller corners are left out. */
const minimumCornerSize = 15;
/**
 * Minimum size of islands and lakes, in square units. Smaller ones are left out, unless an area consists of nothing
 * else.
 */
const minimumIslandSize = 15;
/** How far islands may extend beyond the edge of their map, in units. */
const tolerance = 30;

const sizeOf = (ring: Ring = []) =>
  Math.abs(
    ring.reduce((sum, [x, y], index) => {
      const [beforeX, beforeY] = ring.at(index - 1) ?? [x, y];
      return sum + beforeX * y - x * beforeY;
    }, 0),
  ) / 2;

export function boxAround(points: readonly Position[]): MapBox {
  const [left, top, right, bottom] = points.reduce(
    ([x1, y1, x2, y2], [x, y]) => [Math.min(x1, x), Math.min(y1, y), Math.max(x2, x), Math.max(y2, y)],
    [Infinity, Infinity, -Infinity, -Infinity],
  );
  return [left, top, right - left, bottom - top];
}

const isWithin = ([x, y, width, height]: MapBox, [left, top, wide, high]: MapBox) =>
  x >= left - tolerance &&
  y >= top - tolerance &&
  x + width <= left + wide + tolerance &&
  y + height <= top + high + tolerance;

/** Rounds corners to whole units, and removes duplicates. At least one corner remains. */
function round(ring: Ring): Ring {
  const points = ring.map(([x, y]): Position => [Math.round(x), Math.round(y)]);
  const [first, ...others] = points.filter(([x, y], index) => {
    const [beforeX, beforeY] = points[index - 1] ?? [];
    return x !== beforeX || y !== beforeY;
  });
  if (!first) return [];
  const isClosed = others.at(-1)?.every((value, axis) => value === first[axis]);
  return [first, ...(isClosed ? others.slice(0, -1) : others)];
}

/** Draws a tiny diamond for an area of a few streets, which would otherwise be invisible. */
function drawDot([[x, y] = [0, 0]]: Ring = []): Polygon {
  const corners = [
    [x, y - 1],
    [x + 1, y],
    [x, y + 1],
    [x - 1, y],
  ] as const;
  return [corners];
}

/** Outlines of a map's areas, in units of the map. Neighbors have exactly the same borders. */
export class Outlines {
  readonly #project: (place: Position) => Position;
  readonly #bounds: MapBox;
  readonly #full: Topology;
  readonly #simplified: Topology;

  constructor(topology: Topology, basemap: string, bounds: MapBox) {
    this.#project = ([longitude, latitude]) => {
      const point = MapProjections.project(longitude, latitude, basemap);
      return point ? [point.x, point.y] : [0, 0];
    };
    this.#bounds = bounds;
    this.#full = { ...topology, arcs: topology.arcs.map((arc) => arc.map(this.#project)) };
    this.#simplified = simplify(this.#full, minimumCornerSize);
  }

  /** Draws polygons as a single area, the largest first. */
  draw(pieces: readonly Piece['arcs'][]): readonly Polygon[] {
    const [main, ...others] = this.#mergePolygons(this.#simplified, pieces);
    if (main && sizeOf(main[0]) >= minimumIslandSize) {
      return [main, ...others.filter(([edge]) => sizeOf(edge) >= minimumIslandSize)];
    }
    const [small] = this.#mergePolygons(this.#full, pieces);
    if (!small) return [];
    return [sizeOf(small[0]) > 0 ? small : drawDot(small[0])];
  }

  /** Draws an area from a list of its corners. */
  drawCorners(corners: Ring): readonly Polygon[] {
    return [[round(corners.map(this.#project))]];
  }

  #mergePolygons(topology: Topology, pieces: readonly Piece['arcs'][]): readonly Polygon[] {
    return mergePolygons(topology, pieces)
      .filter(([edge = []]) => isWithin(boxAround(edge), this.#bounds))
      .map(([edge = [], ...holes]) => [
        round(edge),
        ...holes.map(round).filter((hole) => sizeOf(hole) >= minimumIslandSize),
      ])
      .toSorted(([a], [b]) => sizeOf(b) - sizeOf(a));
  }
}

/** Writes the steps between corners, which are shorter than their positions. */
function writeRing([first = [0, 0], ...others]: Ring): string {
  let [x, y] = first;
  const steps = others.map(([nextX, nextY]) => {
    const step = `${nextX - x < 0 ? '' : ' '}${nextX - x}${nextY - y < 0 ? '' : ' '}${nextY - y}`;
    [x, y] = [nextX, nextY];
    return step;
  });
  return `M${first.join(' ')}l${steps.join('').trimStart()}z`;
}

export const writePath = (polygons: readonly Polygon[]): string => polygons.flat().map(writeRing).join('');
