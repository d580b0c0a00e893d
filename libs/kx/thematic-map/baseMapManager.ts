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

/** Location ids come from applications, and may be words that every object knows. */
const entryOf = <Value>(table: Readonly<Record<string, Value>> | undefined | null, id: string): Value | undefined =>
  table && Object.hasOwn(table, id) ? table[id] : undefined;

/**
 * Knows the areas and cities of the base maps whose scripts have run. Scripts only put their record into the queue, in any order:
 * a layer's labels in another language may come before the layer.
 */
export class BaseMapManager {
  readonly _UNPROCESSED_MAPS: BaseMapQueue;
  readonly #layers = new Map<string, Layer>();

  /** With the queue of a manager that a script has made. */
  constructor(queue: BaseMapQueue = [[], [], []]) {
    this._UNPROCESSED_MAPS = queue;
  }

  /** A table whose keys are the ids of the layer's areas or cities. Empty until the layer's script has run. */
  getLayerIds(basemap: string, layer: string): Readonly<Record<string, unknown>> {
    return this.#getLayer(basemap, layer)?.record?.[3] ?? {};
  }

  getAreaPaths(basemap: string, layer: string): AreaPaths {
    return this.#getAreas(basemap, layer)?.[3] ?? {};
  }

  /** In the language of the bundle that came last, and in English where it has nothing. */
  getAreaLabels(basemap: string, layer: string): BaseMapLabels {
    return this.#getLayer(basemap, layer)?.labels ?? {};
  }

  getAreaLabelInfo(basemap: string, layer: string): LabelBoxes {
    return this.#getAreas(basemap, layer)?.[5] ?? {};
  }

  /** The middle of the room for an area's name, which lies on the area also where the middle of its outline is abroad. */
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

  #getAreas(basemap: string, layer: string): AreaLayerRecord | undefined {
    const record = this.#getLayer(basemap, layer)?.record;
    return record?.[6] === 4 ? undefined : record;
  }

  #getLayer(basemap: string, layer: string): Layer | undefined {
    const [maps, , bundles] = this._UNPROCESSED_MAPS;
    for (const record of maps.splice(0)) this.#learn(record, { record });
    for (const bundle of bundles.splice(0)) this.#learn(bundle, { bundle });
    return this.#layers.get(`${basemap}/${layer}`);
  }

  #learn([basemap, layer]: BaseMapRecord | LabelBundleRecord, news: Omit<Layer, 'labels'>): void {
    const key = `${basemap}/${layer}`;
    const all = { ...this.#layers.get(key), ...news };
    this.#layers.set(key, { ...all, labels: { ...all.record?.[2], ...all.bundle?.[2] } });
  }
}

/** The one that the scripts of the page register with. */
export const PlxBaseMapManager = new BaseMapManager(globalThis.PlxBaseMapManager?._UNPROCESSED_MAPS);
globalThis.PlxBaseMapManager = PlxBaseMapManager;
