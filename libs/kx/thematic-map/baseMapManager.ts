import type {
  AreaLayerRecord,
  AreaPaths,
  BaseMapLabels,
  BaseMapQueue,
  BaseMapRecord,
  LabelBoxes,
  LabelBundleRecord,
  MapPoint,
} from './baseMapRecord.ts';

interface Layer {
  readonly record?: BaseMapRecord;
  readonly bundle?: LabelBundleRecord;
  readonly labels: BaseMapLabels;
}

/** Location ids come from applications, and can be names that every object has, such as "constructor". */
const entryOf = <Value>(table: Readonly<Record<string, Value>> | undefined | null, id: string): Value | undefined =>
  table && Object.hasOwn(table, id) ? table[id] : undefined;

/**
 * Provides the areas and cities of the base maps. The maps' scripts only add records to a queue, in any order: a
 * layer's translated labels can arrive before the layer.
 */
export class BaseMapManager {
  readonly _UNPROCESSED_MAPS: BaseMapQueue;
  readonly #layers = new Map<string, Layer>();

  /** Takes over the queue that an earlier script has created. */
  constructor(queue: BaseMapQueue = [[], [], []]) {
    this._UNPROCESSED_MAPS = queue;
  }

  /** Returns a table whose keys are the ids of the layer's areas or cities. Empty until the layer's script has run. */
  getLayerIds(basemap: string, layer: string): Readonly<Record<string, unknown>> {
    return this.#getLayer(basemap, layer)?.record?.[3] ?? {};
  }

  getAreaPaths(basemap: string, layer: string): AreaPaths {
    return this.#getAreas(basemap, layer)?.[3] ?? {};
  }

  /** Returns the labels in the last registered language. Labels without a translation are in English. */
  getAreaLabels(basemap: string, layer: string): BaseMapLabels {
    return this.#getLayer(basemap, layer)?.labels ?? {};
  }

  getAreaLabelInfo(basemap: string, layer: string): LabelBoxes {
    return this.#getAreas(basemap, layer)?.[5] ?? {};
  }

  /**
   * Returns the center of the space for an area's label. It's inside the area, even if the center of the outline isn't.
   */
  getAreaCenter(basemap: string, layer: string, location: string): MapPoint | undefined {
    const [box] = entryOf(this.#getAreas(basemap, layer)?.[5], location) ?? [];
    return box && [box[0] + box[2] / 2, box[1] + box[3] / 2];
  }

  getPathForArea(basemap: string, layer: string, location: string): string | undefined {
    return entryOf(this.getAreaPaths(basemap, layer), location);
  }

  getCityCoordinates(basemap: string, location: string): MapPoint | undefined {
    const record = this.#getLayer(basemap, 'cities')?.record;
    return record?.[6] === 4 ? entryOf(record[3], location) : undefined;
  }

  getCityLabel(basemap: string, location: string): string | undefined {
    return entryOf(this.getAreaLabels(basemap, 'cities'), location)?.[1];
  }

  /** Undefined for layers of cities, whose level is 4. */
  #getAreas(basemap: string, layer: string): AreaLayerRecord | undefined {
    const record = this.#getLayer(basemap, layer)?.record;
    return record?.[6] === 4 ? undefined : record;
  }

  #getLayer(basemap: string, layer: string): Layer | undefined {
    const [maps, , bundles] = this._UNPROCESSED_MAPS;
    for (const record of maps.splice(0)) this.#store(record, { record });
    for (const bundle of bundles.splice(0)) this.#store(bundle, { bundle });
    return this.#layers.get(`${basemap}/${layer}`);
  }

  #store([basemap, layer]: BaseMapRecord | LabelBundleRecord, addition: Omit<Layer, 'labels'>): void {
    const key = `${basemap}/${layer}`;
    const merged = { ...this.#layers.get(key), ...addition };
    this.#layers.set(key, { ...merged, labels: { ...merged.record?.[2], ...merged.bundle?.[2] } });
  }
}

/** Instance with which the scripts of the page register their maps. */
export const PlxBaseMapManager = new BaseMapManager(globalThis.PlxBaseMapManager?._UNPROCESSED_MAPS);
globalThis.PlxBaseMapManager = PlxBaseMapManager;
