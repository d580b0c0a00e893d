import { arcTo, closePath, moveTo, polyline } from '../geom/pathBuilders.ts';
import { createPathArray, type PathCommands } from '../geom/pathCommands.ts';
import { PathUtils } from '../geom/pathUtils.ts';
import { PolygonUtils } from '../geom/polygonUtils.ts';
import { Rectangle } from '../geom/rectangle.ts';

/** Polygon around the origin. Its coordinates go from `-reach` to `reach`. */
interface PolygonTemplate {
  readonly reach: number;
  readonly points: readonly number[];
}

const polygons: ReadonlyMap<string, PolygonTemplate> = new Map([
  ['triangleUp', { reach: 1, points: [-1, 1, 0, -1, 1, 1] }],
  ['triangleDown', { reach: 1, points: [-1, -1, 0, 1, 1, -1] }],
  ['diamond', { reach: 1, points: [-1, 0, 0, -1, 1, 0, 0, 1] }],
  ['plus', { reach: 3, points: [-3, -1, -1, -1, -1, -3, 1, -3, 1, -1, 3, -1, 3, 1, 1, 1, 1, 3, -1, 3, -1, 1, -3, 1] }],
  [
    'star',
    {
      reach: 50,
      points: [
        -50, -11.22, -16.69, -17.94, 0, -47.55, 16.69, -17.94, 50, -11.22, 26.69, 13.8, 30.9, 47.56, 0, 33.42, -30.9,
        47.56, -26.69, 13.8,
      ],
    },
  ],
]);

/** Head and shoulders of a person. */
export const HUMAN =
  'M 306.40625 386.78125 C 304.19988 386.78125 302.40625 389.07579 302.40625 391.90625 C 302.40625 394.73671 304.19988 397.03125 306.40625 397.03125 C 308.61263 397.03125 310.40625 394.73671 310.40625 391.90625 C 310.40625 389.07579 308.61263 386.78125 306.40625 386.78125 z M 301.78125 396.0625 C 300.43025 397.2945 298.28125 400.28125 298.90625 403.15625 C 302.41725 405.79925 309.20225 406.154 314.03125 403 C 314.21825 399.828 312.68325 397.5635 310.90625 396.0625 C 308.65625 400.7185 304.28125 399.7815 301.78125 396.0625 z';

export const isPolygonMarker = (type: string): boolean => polygons.has(type);

/** Returns undefined for types that aren't polygons. `centerBox` contains the center and the size. */
export function getPolygonPoints(type: string, centerBox: Rectangle, keepsAspectRatio: boolean): number[] | undefined {
  const template = polygons.get(type);
  if (!template) return undefined;
  const size = Math.min(centerBox.w, centerBox.h);
  const scale = (length: number) => (keepsAspectRatio ? size : length) / 2 / template.reach;
  return PolygonUtils.translate(
    PolygonUtils.scale(template.points, scale(centerBox.w), scale(centerBox.h)),
    centerBox.x,
    centerBox.y,
  );
}

/** Path data with its bounding box. */
export class Outline {
  readonly data: string;
  readonly box: Rectangle;
  #commands: PathCommands | undefined;

  constructor(data: string, box: Rectangle) {
    this.data = data;
    this.box = box;
  }

  /** Parsed when the outline is first drawn with another size or position, which is rare. */
  get commands(): PathCommands {
    this.#commands ??= createPathArray(this.data);
    return this.#commands;
  }
}

/** Returns the path data of an outline, as large as `centerBox` allows and around its center. */
export function fitOutline(outline: Outline, centerBox: Rectangle, keepsAspectRatio: boolean): string {
  const { box } = outline;
  // An outline without width or height, such as a horizontal line, can't be stretched in that direction.
  const ratio = (length: number, ownLength: number) => (ownLength > 0 ? length / ownLength : 1);
  const uniformScale = ratio(Math.min(centerBox.w, centerBox.h), Math.max(box.w, box.h));
  const [sx, sy] = keepsAspectRatio
    ? [uniformScale, uniformScale]
    : [ratio(centerBox.w, box.w), ratio(centerBox.h, box.h)];
  const center = box.getCenter();
  const [dx, dy] = [centerBox.x - center.x * sx, centerBox.y - center.y * sy];
  const isInPlace = dx === 0 && dy === 0 && sx === 1 && sy === 1;
  return isInPlace ? outline.data : PathUtils.transformPath(outline.commands, dx, dy, sx, sy);
}

/** Returns the outline of a box with round corners. Percentages of the radius refer to the shorter side of `centerBox`. */
export function outlineWithRadius(centerBox: Rectangle, box: Rectangle, borderRadius: string): Outline {
  const reference = Math.min(centerBox.w, centerBox.h);
  return new Outline(
    PathUtils.rectangleWithBorderRadius(box.x, box.y, box.w, box.h, borderRadius, reference, '0'),
    box,
  );
}

/**
 * Returns the path data of a marker that keeps its aspect ratio. Undefined for types that have to be measured first.
 */
export function drawMarkerOutline(type: string, x: number, y: number, size: number): string | undefined {
  const half = size / 2;
  if (type === 'circle') {
    const halfCircle = (toX: number) => arcTo(half, half, Math.PI, 1, toX, y);
    return moveTo(x - half, y) + halfCircle(x + half) + halfCircle(x - half) + closePath();
  }
  if (type === 'square') return PathUtils.rectangleWithBorderRadius(x - half, y - half, size, size, undefined, 0, '0');
  const points = getPolygonPoints(type, new Rectangle(x, y, size, size), true);
  return points && polyline(points) + closePath();
}
