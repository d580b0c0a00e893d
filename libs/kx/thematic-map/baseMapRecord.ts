/** A place in the units of its base map: x grows to the east, y to the south. */
export type MapPoint = readonly [x: number, y: number];
export type MapBox = readonly [x: number, y: number, width: number, height: number];

/** By the id of an area or city. Cities and counties have no short label. */
export type BaseMapLabels = Readonly<Record<string, readonly [short: string | null, long: string]>>;
export type AreaPaths = Readonly<Record<string, string>>;
export type CityPoints = Readonly<Record<string, MapPoint>>;
/** Where the name of an area has room, one box or several. */
export type LabelBoxes = Readonly<Record<string, readonly MapBox[]>>;
/** The ids below each parent, joined by commas. Areas without a parent stand below the text "null". */
export type AreaParents = Readonly<Record<string, string>>;

/** What the script of an area layer registers. Its level tells how far below the whole map it is. */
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

/** Labels of a layer in another language, where they differ from the English ones. */
export type LabelBundleRecord = readonly [basemap: string, layer: string, labels: BaseMapLabels];

/** Where scripts put their records. Nothing writes into the middle list. */
export type BaseMapQueue = [maps: BaseMapRecord[], unused: unknown[], bundles: LabelBundleRecord[]];

declare global {
  /** The scripts of the base maps look for it by this name. One that comes first makes an object with a queue alone. */
  var PlxBaseMapManager: { readonly _UNPROCESSED_MAPS: BaseMapQueue } | undefined;
}
