import type { AreaPaths, BaseMapLabels, LabelBoxes, MapBox } from './baseMapRecord.ts';

type Position = readonly number[];
type Ring = readonly Position[];
type Polygon = readonly Ring[];

/** GeoJSON geometries that contain outlines. All others are ignored. */
type Geometry =
  | { readonly type: 'Polygon'; readonly coordinates: readonly (readonly (readonly number[])[])[] }
  | { readonly type: 'MultiPolygon'; readonly coordinates: readonly (readonly (readonly (readonly number[])[])[])[] }
  | { readonly type: 'GeometryCollection'; readonly geometries: readonly Geometry[] };

interface Feature {
  readonly type: 'Feature';
  readonly id?: string | number;
  readonly properties?: Readonly<Record<string, unknown>> | null;
  readonly geometry?: Geometry | { readonly type: string } | null;
}

export interface GeoJson {
  readonly type?: string;
  readonly features?: readonly Feature[];
}

/**
 * A map that the application provides. Its coordinates can be longitudes and latitudes, or any others whose y grows
 * upwards.
 */
export interface MapProvider {
  readonly geo?: GeoJson | null;
  /** Names of the properties that contain the id and labels of a feature. */
  readonly propertiesKeys?: {
    readonly id?: string | null;
    readonly shortLabel?: string | null;
    readonly longLabel?: string | null;
  } | null;
}

interface MapInfo {
  readonly areas: AreaPaths;
  readonly labels: BaseMapLabels;
  readonly boxes: LabelBoxes;
}

/** Fraction of an area's width and height that its label can take up, since outlines aren't rectangles. */
const LABEL_SHARE = 0.7;

export const shrinkToLabelBox = ([x, y, w, h]: MapBox): MapBox => [
  x + (w * (1 - LABEL_SHARE)) / 2,
  y + (h * (1 - LABEL_SHARE)) / 2,
  w * LABEL_SHARE,
  h * LABEL_SHARE,
];

export const containsGeoJson = (provider: MapProvider | null | undefined): provider is MapProvider =>
  !!provider?.geo?.type;

function polygonsOf(geometry: Feature['geometry']): readonly Polygon[] {
  if (!geometry) return [];
  if ('geometries' in geometry) return geometry.geometries.flatMap(polygonsOf);
  if (!('coordinates' in geometry)) return [];
  if (geometry.type === 'Polygon') return [geometry.coordinates];
  return geometry.type === 'MultiPolygon' ? geometry.coordinates : [];
}

const writeRing = (ring: Ring) => `M${ring.map(([x = 0, y = 0]) => `${x} ${-y}`).join('L')}Z`;

function boxOf(ring: Ring): MapBox {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [x = 0, y = 0] of ring) {
    [left, right] = [Math.min(left, x), Math.max(right, x)];
    [top, bottom] = [Math.min(top, -y), Math.max(bottom, -y)];
  }
  return [left, top, right - left, bottom - top];
}

/** Uses the middle of the largest part, so that the label isn't in the sea between a country and its islands. */
function findLabelBox(polygons: readonly Polygon[]): MapBox {
  const boxes = polygons.map(([outer = []]) => boxOf(outer));
  return shrinkToLabelBox(boxes.reduce((largest, box) => (box[2] * box[3] > largest[2] * largest[3] ? box : largest)));
}

const textOf = (value: unknown) => (typeof value === 'string' || typeof value === 'number' ? String(value) : undefined);

/** Converts features to areas like those of a base map. Skips features without an id or outline. */
export function parseMapInfo({ geo, propertiesKeys }: MapProvider): MapInfo {
  const [areas, labels, boxes]: [Record<string, string>, Record<string, [string, string]>, Record<string, [MapBox]>] = [
    {},
    {},
    {},
  ];
  for (const feature of geo?.features ?? []) {
    const { properties, geometry } = feature;
    const read = (key: string | null | undefined) => (key ? textOf(properties?.[key]) : undefined);
    const id = read(propertiesKeys?.id) ?? textOf(feature.id) ?? read('id');
    const polygons = polygonsOf(geometry).filter(([outer = []]) => outer.length > 2);
    if (id === undefined || polygons.length === 0) continue;
    const longLabel = read(propertiesKeys?.longLabel) ?? read('name') ?? id;
    areas[id] = polygons.flat().map(writeRing).join('');
    labels[id] = [read(propertiesKeys?.shortLabel) ?? id, longLabel];
    boxes[id] = [findLabelBox(polygons)];
  }
  return { areas, labels, boxes };
}
