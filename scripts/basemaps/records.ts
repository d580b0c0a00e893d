/*
 * Turns drawn areas and placed cities into the positional tuples that the map library takes as
 * layers. Names, outlines and label boxes are each keyed by area id, so ids must be unique within
 * a layer: a later duplicate would replace the earlier one.
 */
import type {
  AreaLayerRecord,
  AreaParents,
  BaseMapLabels,
  CityLayerRecord,
  LabelBoxes,
  MapBox,
} from '../../libs/kx/thematic-map/baseMapRecord.ts';
import type { Polygon } from './atlas.ts';
import { findLabelBox } from './labelBox.ts';
import { writePath } from './outlines.ts';

export interface Area {
  readonly id: string;
  readonly name: string;
  readonly polygons: readonly Polygon[];
}

interface AreaLayer {
  readonly basemap: string;
  readonly layer: string;
  readonly level: 0 | 1 | 2;
  readonly bounds: MapBox;
  readonly areas: readonly Area[];
  readonly parents: AreaParents;
  /** Undefined for a layer with so many areas that there is no room for names. */
  readonly boxes?: Readonly<Record<string, MapBox>>;
}

/** Areas without boxes have no short labels. These are the counties, whose ids aren't abbreviations. */
export function describeAreas({ basemap, layer, level, bounds, areas, parents, boxes }: AreaLayer): AreaLayerRecord {
  // Passing `boxes` at all turns short labels on, even if it's empty: with `{}`, Texas gets
  // `['TX', 'Texas']`, without it `[null, 'Texas']`.
  const labels: BaseMapLabels = Object.fromEntries(areas.map(({ id, name }) => [id, [boxes ? id : null, name]]));
  const paths = Object.fromEntries(areas.map(({ id, polygons }) => [id, writePath(polygons)]));
  // A given box wins. Otherwise the space is searched in the first polygon only, so the order of
  // the polygons matters.
  const boxOf = ({ id, polygons: [main = []] }: Area) => boxes?.[id] ?? findLabelBox(main);
  const labelBoxes: LabelBoxes | null = boxes
    ? Object.fromEntries(areas.map((area) => [area.id, [boxOf(area)]]))
    : null;
  return [basemap, layer, labels, paths, parents, labelBoxes, level, bounds];
}

export interface PlacedCity {
  readonly id: string;
  readonly name: string;
  readonly point: readonly [x: number, y: number];
}

/**
 * Fills the same positions as `describeAreas`, with points in place of outlines.
 */
export const describeCities = (basemap: string, bounds: MapBox, cities: readonly PlacedCity[]): CityLayerRecord => [
  basemap,
  'cities',
  Object.fromEntries(cities.map(({ id, name }) => [id, [null, name]])),
  Object.fromEntries(cities.map(({ id, point }) => [id, point])),
  null,
  null,
  4,
  bounds,
];
