/*
 * Gives base maps and outlines from the application the same form, so that drawing code needn't
 * know where a map comes from. Areas, labels and label boxes are read once when the source is
 * opened, while places and names are looked up on demand. Positions are returned in the units of
 * the areas.
 */
import { createPathArray } from '../plx/geom/pathCommands.ts';
import { PathUtils } from '../plx/geom/pathUtils.ts';
import { Point } from '../plx/geom/point.ts';
import { type BaseMapManager, PlxBaseMapManager } from './baseMapManager.ts';
import type { AreaPaths, BaseMapLabels, LabelBoxes } from './baseMapRecord.ts';
import { type MapProvider, parseMapInfo } from './geoJson.ts';
import type { PlaceOptions } from './mapOptions.ts';
import { MapProjections } from './projections.ts';

/** Provides the areas, names and places of a map. */
export interface MapSource {
  readonly areas: AreaPaths;
  readonly labels: BaseMapLabels;
  readonly boxes: LabelBoxes;
  /** Returns the position of a place, in the units of the areas. Undefined if the map has no such place. */
  findPlace(place: PlaceOptions): Point | undefined;
  getLocationName(location: string): string | undefined;
}

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

/**
 * Checks for an own property, so that an id such as "constructor" doesn't return something
 * inherited from the prototype.
 */
const readEntry = <Value>(table: Readonly<Record<string, Value>>, id: string): Value | undefined =>
  Object.hasOwn(table, id) ? table[id] : undefined;

/** Opens one layer of a base map, and its cities. */
export function openBaseMap(basemap: string, layer: string, manager: BaseMapManager = PlxBaseMapManager): MapSource {
  // Cities come first, then the stored center of an area. If both are absent, the center of the
  // box around the area's outline is used.
  const findLocation = (location: string): Point | undefined => {
    const point = manager.getCityCoordinates(basemap, location) ?? manager.getAreaCenter(basemap, layer, location);
    if (point) return new Point(...point);
    const path = manager.getPathForArea(basemap, layer, location);
    return path ? PathUtils.getDimensions(createPathArray(path)).getCenter() : undefined;
  };
  const labels = manager.getAreaLabels(basemap, layer);
  return {
    areas: manager.getAreaPaths(basemap, layer),
    labels,
    boxes: manager.getAreaLabelInfo(basemap, layer),
    // A location takes precedence, and an unknown one gives undefined even if there are
    // coordinates. Coordinates must both be finite numbers, so 0 is valid but null and NaN aren't.
    findPlace: ({ location, x, y }) => {
      if (location) return findLocation(location);
      return isNumber(x) && isNumber(y) ? MapProjections.project(x, y, basemap) : undefined;
    },
    getLocationName: (location) => readEntry(labels, location)?.[1] ?? manager.getCityLabel(basemap, location),
  };
}

export function openMapProvider(provider: MapProvider): MapSource {
  const { areas, labels, boxes } = parseMapInfo(provider);
  return {
    areas,
    labels,
    boxes,
    // Coordinates are used without a projection. Only y is negated, since it grows downwards in
    // the drawing: x 10 and y 50 give the point (10, -50).
    findPlace: ({ location, x, y }) => {
      if (!location) return isNumber(x) && isNumber(y) ? new Point(x, -y) : undefined;
      // A place is the center of its label box, stored as x, y, width and height. The box [10, 20,
      // 40, 30] gives (30, 35). Without a box, the result is undefined.
      const [box] = readEntry(boxes, location) ?? [];
      return box && new Point(box[0] + box[2] / 2, box[1] + box[3] / 2);
    },
    getLocationName: (location) => readEntry(labels, location)?.[1],
  };
}
