/** A position in the units of its base map. x grows to the east, y to the south. */
export type MapPoint = readonly [x: number, y: number];
export type MapBox = readonly [x: number, y: number, width: number, height: number];

/** Labels by the id of the area or city. Cities and counties have no short label. */
export type BaseMapLabels = Readonly<Record<string, readonly [short: string | null, long: string]>>;
export type AreaPaths = Readonly<Record<string, string>>;
export type CityPoints = Readonly<Record<string, MapPoint>>;
/** Boxes with space for the label of an area, at least one for each area. */
export type LabelBoxes = Readonly<Record<string, readonly MapBox[]>>;
/** Ids of the areas inside each parent, separated by commas. The key for areas without a parent is "null". */
export type AreaParents = Readonly<Record<string, string>>;

/** Record that the script of an area layer registers. The level is the layer's depth below the whole map. */
export type AreaLayerRecord = readonly [
  basemap: string,
  layer: string,
  labels: BaseMapLabels,
  paths: AreaPaths,
  parents: AreaParents,
  boxes: LabelBoxes | null,
  level: 0 | 1 | 2,
  bounds: MapBox,
];

export type CityLayerRecord = readonly [
  basemap: string,
  layer: string,
  labels: BaseMapLabels,
  points: CityPoints,
  parents: null,
  boxes: null,
  level: 4,
  bounds: MapBox,
];

export type BaseMapRecord = AreaLayerRecord | CityLayerRecord;

/** Translated labels of a layer. Contains only those that differ from the English ones. */
export type LabelBundleRecord = readonly [basemap: string, layer: string, labels: BaseMapLabels];

/** Lists to which scripts add their records. The middle one is unused. */
export type BaseMapQueue = [maps: BaseMapRecord[], unused: unknown[], bundles: LabelBundleRecord[]];

declare global {
  /**
   * Global name that the scripts of the base maps look for. If it doesn't exist yet, the first script creates an object
   * that contains only a queue.
   */
  var PlxBaseMapManager: { readonly _UNPROCESSED_MAPS: BaseMapQueue } | undefined;
}
