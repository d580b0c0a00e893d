import { ToolkitMath } from '../plx/geom/math.ts';
import { Point } from '../plx/geom/point.ts';
import { Rectangle } from '../plx/geom/rectangle.ts';
import {
  _applyAffineTransform,
  _getAffineProjection,
  _getBoundedTransformedPoint,
  _getInverseAffineProjection,
  _getViewPortTransformation,
  _VIEWPORT_BOUNDS,
} from './mapFrames.ts';
import {
  _getAlbersEqualAreaConicProjection,
  _getInverseAlbersEqualAreaConicProjection,
  _getInverseMercatorProjection,
  _getInverseOrthographicProjection,
  _getInverseRobinsonProjection,
  _getMercatorProjection,
  _getOrthographicProjection,
  _getRobinsonProjection,
} from './sphere.ts';

interface Projection {
  /** Undefined if the map doesn't show the place. */
  project(longitude: number, latitude: number): Point | undefined;
  /** Undefined if the map shows nothing there. */
  unproject(x: number, y: number): Point | undefined;
}

type TotalProjection = { [Way in keyof Projection]: (x: number, y: number) => Point };

const mercator: TotalProjection = { project: _getMercatorProjection, unproject: _getInverseMercatorProjection };
const robinson: TotalProjection = { project: _getRobinsonProjection, unproject: _getInverseRobinsonProjection };
const unprojected: TotalProjection = { project: (x, y) => new Point(x, y), unproject: (x, y) => new Point(x, y) };

const albers = (...constants: [origin: number, meridian: number, first: number, second: number]): TotalProjection => ({
  project: (longitude, latitude) => _getAlbersEqualAreaConicProjection(...constants, longitude, latitude),
  unproject: (x, y) => _getInverseAlbersEqualAreaConicProjection(...constants, x, y),
});

function fitToViewport(
  { project, unproject }: TotalProjection,
  bounds: Readonly<Rectangle>,
  degrees = 0,
): TotalProjection {
  const rotation = ToolkitMath.degreesToRads(degrees);
  return {
    project: (longitude, latitude) => _getAffineProjection(bounds, project(longitude, latitude), rotation),
    unproject(x, y) {
      const point = _getInverseAffineProjection(bounds, new Point(x, y), rotation);
      return unproject(point.x, point.y);
    },
  };
}

// The data of the base maps was generated with these boxes. If you change one, generate the maps again.
const _AFRICA_BOUNDS = new Rectangle(-45.0108, -37.1764, 123.9369, 77.4605);
const _ASIA_BOUNDS = new Rectangle(-1.18654, -0.76263, 2.51953, 1.5747);
const _EUROPE_BOUNDS = new Rectangle(-0.61452, -0.00156, 1.00766, 0.62979);
const _N_AMERICA_BOUNDS = new Rectangle(-1.0023, -0.2457, 2.0199, 1.26243);
const _S_AMERICA_BOUNDS = new Rectangle(-110.876, -60.8036, 107.1524, 66.9703);
const _APAC_BOUNDS = new Rectangle(24, -54, 192, 120);
const _EMEA_BOUNDS = new Rectangle(-94, -38, 228.8, 143);
const _L_AMERICA_BOUNDS = new Rectangle(-147, -56.5, 144, 90);
const _USA_CANADA_BOUNDS = new Rectangle(-0.9, -0.02, 1.792, 1.12);
const _WORLD_BOUNDS = new Rectangle(-174.0537, -97.7553, 352.1127, 220.0704);

const _USA_RECT = new Rectangle(-125, 24.4, 58.1, 25.1);
const _USA_BOUNDS = new Rectangle(-0.374376, -0.19329, 0.718318, 0.463702);
/** Alaska extends across the 180th meridian. The second box contains the islands beyond it. */
const _ALASKA1_RECT = new Rectangle(-180, 51, 50.1, 21);
const _ALASKA2_RECT = new Rectangle(172, 51, 8, 3);
const _ALASKA_BOUNDS = new Rectangle(-188, 59.2, 58.1, 44.5);
const _ALASKA_WINDOW = new Rectangle(0.2, 368, 161, 123.3);
const _HAWAII_RECT = new Rectangle(-161, 18.5, 6.5, 4);
const _HAWAII_BOUNDS = new Rectangle(-160.3, 18.9, 5.6, 3.4);
const _HAWAII_WINDOW = new Rectangle(190, 434, 94, 57.1);
const usaCenter = new Point(-95, 36);

const _AUSTRALIA_BOUNDS = new Rectangle(111.8831, -53.0315, 68.0272, 42.517);
/**
 * Bounds of New Zealand, both in degrees and in units of the Mercator projection. They contain no other land in either
 * unit.
 */
const _NEW_ZEALAND_BOUNDS = new Rectangle(166, -54, 13, 20);
const _NEW_ZEALAND_RECT = new Rectangle(543.62, 234.4, 140.4, 216);

const toAlaska = _getViewPortTransformation(_ALASKA_BOUNDS, _ALASKA_WINDOW);
const toHawaii = _getViewPortTransformation(_HAWAII_BOUNDS, _HAWAII_WINDOW);
const toMainland = _getViewPortTransformation(_USA_BOUNDS, _VIEWPORT_BOUNDS);
const toAustralia = _getViewPortTransformation(_AUSTRALIA_BOUNDS, _VIEWPORT_BOUNDS);
const toNewZealand = _getViewPortTransformation(_NEW_ZEALAND_BOUNDS, _NEW_ZEALAND_RECT);

function placeInUSA(longitude: number, latitude: number): Point | undefined {
  if (_ALASKA1_RECT.containsPoint(longitude, latitude)) {
    return _applyAffineTransform(toAlaska, _getMercatorProjection(longitude, latitude));
  }
  if (_ALASKA2_RECT.containsPoint(longitude, latitude)) {
    return _applyAffineTransform(toAlaska, _getMercatorProjection(longitude - 360, latitude));
  }
  if (_HAWAII_RECT.containsPoint(longitude, latitude)) {
    return _applyAffineTransform(toHawaii, new Point(longitude, latitude));
  }
  if (!_USA_RECT.containsPoint(longitude, latitude)) return undefined;
  return _applyAffineTransform(toMainland, _getOrthographicProjection(usaCenter, longitude, latitude));
}

/** Shows Alaska and Hawaii in separate windows, below the west of the mainland. */
function _getUSAProjection(longitude: number, latitude: number): Point | undefined {
  const point = placeInUSA(longitude, latitude);
  return point && _getBoundedTransformedPoint(_VIEWPORT_BOUNDS, point);
}

function _getInverseUSAProjection(x: number, y: number): Point | undefined {
  const point = new Point(x, y);
  if (_ALASKA_WINDOW.containsPoint(x, y)) {
    const place = _applyAffineTransform(toAlaska.invert(), point);
    return _getInverseMercatorProjection(place.x < -180 ? place.x + 360 : place.x, place.y);
  }
  if (_HAWAII_WINDOW.containsPoint(x, y)) return _applyAffineTransform(toHawaii.invert(), point);
  if (!_VIEWPORT_BOUNDS.containsPoint(x, y)) return undefined;
  const place = _applyAffineTransform(toMainland.invert(), point);
  return _getInverseOrthographicProjection(usaCenter, place.x, place.y);
}

/** Shows New Zealand in a separate window, closer to Australia than in reality. */
function _getAustraliaProjection(longitude: number, latitude: number): Point {
  const matrix = _NEW_ZEALAND_BOUNDS.containsPoint(longitude, latitude) ? toNewZealand : toAustralia;
  const point = _applyAffineTransform(matrix, _getMercatorProjection(longitude, latitude));
  return _getBoundedTransformedPoint(_VIEWPORT_BOUNDS, point);
}

function _getInverseAustraliaProjection(x: number, y: number): Point {
  const matrix = _NEW_ZEALAND_RECT.containsPoint(x, y) ? toNewZealand : toAustralia;
  const place = _applyAffineTransform(matrix.invert(), new Point(x, y));
  return _getInverseMercatorProjection(place.x, place.y);
}

const world = fitToViewport(robinson, _WORLD_BOUNDS);

const projections: ReadonlyMap<string, Projection> = new Map<string, Projection>([
  ['africa', fitToViewport(mercator, _AFRICA_BOUNDS)],
  ['asia', fitToViewport(albers(40, 95, 20, 60), _ASIA_BOUNDS, 5)],
  ['australia', { project: _getAustraliaProjection, unproject: _getInverseAustraliaProjection }],
  ['europe', fitToViewport(albers(35, 25, 40, 65), _EUROPE_BOUNDS, 10)],
  ['northAmerica', fitToViewport(albers(23, -96, 20, 60), _N_AMERICA_BOUNDS)],
  ['southAmerica', fitToViewport(unprojected, _S_AMERICA_BOUNDS, 5)],
  ['apac', fitToViewport(mercator, _APAC_BOUNDS)],
  ['emea', fitToViewport(mercator, _EMEA_BOUNDS)],
  ['latinAmerica', fitToViewport(unprojected, _L_AMERICA_BOUNDS)],
  ['usaAndCanada', fitToViewport(albers(23, -96, 20, 60), _USA_CANADA_BOUNDS)],
  ['worldRegions', world],
  ['usa', { project: _getUSAProjection, unproject: _getInverseUSAProjection }],
  ['world', world],
]);

/**
 * Converts places to positions on base maps, and back. Coordinates on base maps are ten times those in the viewport. x
 * grows to the east, y to the south.
 */
export const MapProjections = {
  /**
   * Returns the position of a place, in the units of the base map. Undefined for unknown maps, and for places that the
   * map doesn't show.
   */
  project(longitude: number, latitude: number, basemap: string): Point | undefined {
    const point = projections.get(basemap)?.project(longitude, latitude);
    return point && new Point(point.x * 10, point.y * 10);
  },

  /** Returns the longitude as x and the latitude as y. For unknown maps, only converts the units. */
  inverseProject(x: number, y: number, basemap: string): Point {
    return projections.get(basemap)?.unproject(x / 10, y / 10) ?? new Point(x / 10, y / 10);
  },
} as const;
