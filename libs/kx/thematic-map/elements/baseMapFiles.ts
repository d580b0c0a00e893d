import { Config } from '../../kernel/l10n/config.ts';
import { PlxBaseMapManager } from '../baseMapManager.ts';
import type { BaseMapRecord, LabelBundleRecord } from '../baseMapRecord.ts';

const FOLDER = 'resources/internal-deps/plx/thematicMap/basemaps/';
export const CITIES = 'cities';
const continentLayers = ['continent', 'countries', CITIES];

/**
 * The base maps and their layers. Applications request them by name, and only the names in this list can become part of
 * a URL.
 */
const layers: ReadonlyMap<string, readonly string[]> = new Map([
  ['africa', continentLayers],
  ['asia', continentLayers],
  ['australia', continentLayers],
  ['europe', continentLayers],
  ['northAmerica', continentLayers],
  ['southAmerica', continentLayers],
  ['usa', ['country', 'states', 'counties', CITIES]],
  ['world', ['continents', 'countries', CITIES]],
]);

const languages = 'ar cs da de el es fi fr hu it ja ko nl no pl pt ro ru sk sv th tr'.split(' ');

/** Suffixes of the files with translated labels, by locale in lower case. */
export const supportedLocales: ReadonlyMap<string, string> = new Map([
  ...languages.map((language) => [language, language] as const),
  ['nb', 'no'],
  ['he', 'iw'],
  ['iw', 'iw'],
  ['fr-ca', 'fr_CA'],
  ['pt-br', 'pt_BR'],
  ['zh', 'zh_CN'],
  ['zh-cn', 'zh_CN'],
  ['zh-hans', 'zh_CN'],
  ['zh-tw', 'zh_TW'],
  ['zh-hk', 'zh_TW'],
  ['zh-hant', 'zh_TW'],
]);

/** Undefined for English, which the maps already contain, and for languages without translated labels. */
export function getBundleSuffix(locale: string): string | undefined {
  if (locale.includes('en')) return undefined;
  const [language = '', second, third] = locale.toLowerCase().split('-');
  const candidates = [
    ...(third ? [`${language}-${third}`, `${language}-${second}-${third}`] : []),
    ...(second ? [`${language}-${second}`] : []),
    language,
  ];
  return candidates.map((candidate) => supportedLocales.get(candidate)).find(Boolean);
}

const hasLayer = (basemap: string, layer: string) =>
  Object.keys(PlxBaseMapManager.getLayerIds(basemap, layer)).length > 0;

const capitalize = (name: string) => name.charAt(0).toUpperCase() + name.slice(1);

/**
 * Loads the record in a file. The file is a script that passes the record to a function. The record is extracted and
 * parsed instead, so that no code in the file ever runs. `fallback` is used if the file doesn't exist on the server.
 */
async function loadRecord<Entry>(path: string, fallback?: Entry): Promise<Entry> {
  const response = await fetch(Config.getResourceUrl(`${FOLDER}${path}.js`));
  if (response.status === 404 && fallback) return fallback;
  if (!response.ok) throw new Error(`${response.url} answered ${response.status}`);
  const text = await response.text();
  const call = '.push(';
  return JSON.parse(text.slice(text.indexOf(call) + call.length, text.lastIndexOf(')')));
}

/** Loads each file once. A failed request can be repeated. */
function loadOnce<Entry>(cache: Map<string, Promise<Entry>>, path: string, fallback?: Entry): Promise<Entry> {
  const loading = cache.get(path) ?? loadRecord(path, fallback);
  cache.set(path, loading);
  loading.catch(() => cache.delete(path));
  return loading;
}

/** Loads the base maps that elements need into the manager. Each file is loaded once per page. */
class BaseMapFiles {
  readonly #maps = new Map<string, Promise<BaseMapRecord>>();
  readonly #bundles = new Map<string, Promise<LabelBundleRecord>>();
  /** Suffix of the language in which each layer currently has its labels. Missing for English. */
  readonly #languages = new Map<string, string>();
  /** Number of each layer's files that have failed to load: translated labels, or the cities. */
  readonly #missingFileCounts = new Map<string, number>();
  /** City layers that have been requested, successfully or not. */
  readonly #cities = new Set<string>();

  /**
   * Loads a layer. Returns undefined if it's already available. Otherwise returns a promise, which rejects if the areas
   * fail to load. It resolves even if labels or cities fail to load, because the map can be drawn without them.
   */
  load(basemap: string, layer: string, locale: string): Promise<void> | undefined {
    const [name, suffix] = [`${basemap}-${layer}`, getBundleSuffix(locale)];
    const isLoaded = hasLayer(basemap, layer) || this.#cities.has(name);
    if (layers.get(basemap)?.includes(layer)) {
      return isLoaded && this.#languages.get(name) === suffix ? undefined : this.#loadLayer(basemap, layer, suffix);
    }
    // Maps that the application has registered need no files.
    if (isLoaded || layer === CITIES) return undefined;
    return Promise.reject(new Error(`There is no layer "${layer}" of a base map "${basemap}"`));
  }

  /**
   * Requests missing labels and cities again. Returns undefined if none are missing. Otherwise resolves to whether any
   * have been loaded.
   */
  retry(basemap: string, layer: string, locale: string): Promise<boolean> | undefined {
    const name = `${basemap}-${layer}`;
    const missingCount = this.#missingFileCounts.get(name) ?? 0;
    if (missingCount === 0) return undefined;
    return this.#loadLayer(basemap, layer, getBundleSuffix(locale)).then(
      () => (this.#missingFileCounts.get(name) ?? 0) < missingCount,
    );
  }

  async #loadLayer(basemap: string, layer: string, suffix: string | undefined): Promise<void> {
    const name = `${basemap}-${layer}`;
    const isLoaded = hasLayer(basemap, layer);
    const bundlePath = `resourceBundles/${capitalize(basemap)}${capitalize(layer)}Bundle_${suffix}`;
    // Many names are the same in several languages, so not every layer has a file for each language.
    const emptyBundle: LabelBundleRecord = [basemap, layer, {}];
    const [map, bundle] = await Promise.all([
      isLoaded ? undefined : this.#loadMap(basemap, layer),
      suffix ? loadOnce(this.#bundles, bundlePath, emptyBundle).catch(() => undefined) : emptyBundle,
    ]);
    const [maps, , bundles] = PlxBaseMapManager._UNPROCESSED_MAPS;
    if (map) maps.push(map);
    if (layer === CITIES) this.#cities.add(name);
    // If there are no labels in this language, an empty bundle replaces those in the previous one, so that the map
    // shows the English labels. Labels that the application has registered must stay.
    const labels = bundle ?? emptyBundle;
    if (labels !== emptyBundle || this.#languages.has(name)) bundles.push(labels);
    this.#missingFileCounts.set(name, (bundle ? 0 : 1) + (map || isLoaded ? 0 : 1));
    if (suffix) this.#languages.set(name, suffix);
    else this.#languages.delete(name);
  }

  async #loadMap(basemap: string, layer: string): Promise<BaseMapRecord | undefined> {
    const path = `kxthematicmap-${basemap}-${layer}`;
    if (layer !== CITIES) return loadOnce(this.#maps, path);
    const emptyRecord: BaseMapRecord = [basemap, layer, {}, {}, null, null, 4, [0, 0, 0, 0]];
    return loadOnce(this.#maps, path, emptyRecord).catch(() => undefined);
  }
}

export const baseMapFiles = new BaseMapFiles();
