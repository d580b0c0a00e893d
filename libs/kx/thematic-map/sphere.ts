import { ToolkitMath } from '../plx/geom/math.ts';
import { Point } from '../plx/geom/point.ts';

const { degreesToRads: toRadians, radsToDegrees: toDegrees, interpolateNumber } = ToolkitMath;

/** Beyond this latitude, the Mercator projection approaches infinity. */
const maxMercatorLatitude = 89;

/** Returns the same longitude, or difference of longitudes, between -180 and 180. */
const wrap = (degrees: number) => degrees - 360 * Math.round(degrees / 360);

function albersConstants(origin: number, firstParallel: number, secondParallel: number) {
  const sinFirst = Math.sin(toRadians(firstParallel));
  const n = (sinFirst + Math.sin(toRadians(secondParallel))) / 2;
  const c = Math.cos(toRadians(firstParallel)) ** 2 + 2 * n * sinFirst;
  const radiusAt = (latitude: number) => Math.sqrt(c - 2 * n * Math.sin(toRadians(latitude))) / n;
  return { n, c, originRadius: radiusAt(origin), radiusAt };
}

/** Preserves the proportions of areas. The unit is the sphere's radius. */
export function _getAlbersEqualAreaConicProjection(
  origin: number,
  meridian: number,
  firstParallel: number,
  secondParallel: number,
  longitude: number,
  latitude: number,
): Point {
  const { n, originRadius, radiusAt } = albersConstants(origin, firstParallel, secondParallel);
  const angle = n * toRadians(wrap(longitude - meridian));
  const radius = radiusAt(latitude);
  return new Point(radius * Math.sin(angle), originRadius - radius * Math.cos(angle));
}

export function _getInverseAlbersEqualAreaConicProjection(
  origin: number,
  meridian: number,
  firstParallel: number,
  secondParallel: number,
  x: number,
  y: number,
): Point {
  const { n, c, originRadius } = albersConstants(origin, firstParallel, secondParallel);
  const radius = Math.hypot(x, originRadius - y);
  const angle = Math.atan(x / (originRadius - y));
  const latitude = Math.asin((c - (radius * n) ** 2) / (2 * n));
  return new Point(wrap(meridian + toDegrees(angle / n)), toDegrees(latitude));
}

/** Leaves longitudes unchanged, and stretches latitudes to match. Both are in degrees. */
export function _getMercatorProjection(longitude: number, latitude: number): Point {
  const bounded = Math.min(Math.max(latitude, -maxMercatorLatitude), maxMercatorLatitude);
  return new Point(longitude, toDegrees(Math.log(Math.tan(Math.PI / 4 + toRadians(bounded) / 2))));
}

export function _getInverseMercatorProjection(x: number, y: number): Point {
  return new Point(x, toDegrees(2 * Math.atan(Math.exp(toRadians(y))) - Math.PI / 2));
}

/** The sphere as seen from far above `center`. The unit is the sphere's radius. */
export function _getOrthographicProjection(center: Readonly<Point>, longitude: number, latitude: number): Point {
  const [angle, lat, lat0] = [toRadians(longitude - center.x), toRadians(latitude), toRadians(center.y)];
  return new Point(
    Math.cos(lat) * Math.sin(angle),
    Math.cos(lat0) * Math.sin(lat) - Math.sin(lat0) * Math.cos(lat) * Math.cos(angle),
  );
}

export function _getInverseOrthographicProjection(center: Readonly<Point>, x: number, y: number): Point {
  const height = Math.sqrt(Math.max(1 - x * x - y * y, 0));
  const lat0 = toRadians(center.y);
  const angle = Math.atan2(x, height * Math.cos(lat0) - y * Math.sin(lat0));
  const latitude = Math.asin(height * Math.sin(lat0) + y * Math.cos(lat0));
  return new Point(center.x + toDegrees(angle), toDegrees(latitude));
}

/**
 * One row for every 5 degrees of latitude: relative length of the parallel, and its distance from the equator. The
 * published distances are multiplied by 0.5072, so that 180 times the result is in the unit of the longitudes.
 */
const _ROBINSON_COORDINATES = (
  [
    [1, 0],
    [0.9986, 0.062],
    [0.9954, 0.124],
    [0.99, 0.186],
    [0.9822, 0.248],
    [0.973, 0.31],
    [0.96, 0.372],
    // biome-ignore lint/suspicious/noApproximativeNumericConstant: it only looks like a logarithm
    [0.9427, 0.434],
    [0.9216, 0.4958],
    [0.8962, 0.5571],
    [0.8679, 0.6176],
    [0.835, 0.6769],
    [0.7986, 0.7346],
    [0.7597, 0.7903],
    [0.7186, 0.8435],
    [0.6732, 0.8936],
    [0.6213, 0.9394],
    [0.5722, 0.9761],
    [0.5322, 1],
  ] as const
).map(([length, distance]) => ({ length, distance: distance * 0.5072 }));

/**
 * Returns the row at `index` and the next one, to interpolate between them. At the poles, returns the last two rows.
 */
function robinsonRows(index: number) {
  const lower = Math.min(index, _ROBINSON_COORDINATES.length - 2);
  const [from, to] = _ROBINSON_COORDINATES.slice(lower, lower + 2);
  if (!from || !to) throw new RangeError(`No latitude has the row ${index}`);
  return { lower, from, to };
}

/** Shows the whole earth with little distortion. Uses a table instead of a formula. */
export function _getRobinsonProjection(longitude: number, latitude: number): Point {
  const { lower, from, to } = robinsonRows(Math.floor(Math.abs(latitude) / 5));
  const fraction = (Math.abs(latitude) - 5 * lower) / 5;
  const distance = interpolateNumber(from.distance, to.distance, fraction);
  return new Point(
    longitude * interpolateNumber(from.length, to.length, fraction),
    180 * (latitude < 0 ? -distance : distance),
  );
}

export function _getInverseRobinsonProjection(x: number, y: number): Point {
  const distance = Math.abs(y / 180);
  const { lower, from, to } = robinsonRows(
    Math.max(
      _ROBINSON_COORDINATES.findLastIndex((row) => row.distance <= distance),
      0,
    ),
  );
  const fraction = (distance - from.distance) / (to.distance - from.distance);
  const latitude = 5 * (lower + fraction);
  return new Point(x / interpolateNumber(from.length, to.length, fraction), y < 0 ? -latitude : latitude);
}
