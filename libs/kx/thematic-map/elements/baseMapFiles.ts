import { Config } from '../../kernel/l10n/config.ts';
import { PlxBaseMapManager } from '../baseMapManager.ts';
import type { BaseMapRecord, LabelBundleRecord } from '../baseMapRecord.ts';

const FOLDER = 'resources/internal-deps/plx/thematicMap/basemaps/';
export const CITIES = 'cities';
const continent = ['continent', 'countries', CITIES];

/** The base maps and their layers. Names come from applications, and only these become part of an address. */
const layers: ReadonlyMap<string, readonly string[]> = new Map([
  ['africa', continent],
  ['asia', continent],
  ['australia', continent],
  ['europe', continent],
  ['northAmerica', continent],
  ['southAmerica', continent],
  ['usa', ['country', 'states', 'counties', CITIES]],
  ['world', ['continents', 'countries', CITIES]],
]);

const languages = 'ar cs da de el es fi fr hu it ja ko nl no pl pt ro ru sk sv th tr'.split(' ');

/** How the files with names in another language end, by locales in lower case. */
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

/** Undefined for English, which the maps bring along, and for languages without names. */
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
 * Each file calls a function with one record. That is taken out and read, so that nothing in the file ever runs. `absent` stands for
 * a file that the server doesn't have.
 */
async function loadRecord<Entry>(path: string, absent?: Entry): Promise<Entry> {
  const response = await fetch(Config.getResourceUrl(`${FOLDER}${path}.js`));
  if (response.status === 404 && absent) return absent;
  if (!response.ok) throw new Error(`${response.url} answered ${response.status}`);
  const text = await response.text();
  const call = '.push(';
  return JSON.parse(text.slice(text.indexOf(call) + call.length, text.lastIndexOf(')')));
}

/** A file that fails can be asked for again. */
function loadOnce<Entry>(known: Map<string, Promise<Entry>>, path: string, absent?: Entry): Promise<Entry> {
  const loading = known.get(path) ?? loadRecord(path, absent);
  known.set(path, loading);
  loading.catch(() => known.delete(path));
  return loading;
}

/** Loads what elements want to show into the manager of base maps, each file once for the page. */
class BaseMapFiles {
  readonly #maps = new Map<string, Promise<BaseMapRecord>>();
  readonly #bundles = new Map<string, Promise<LabelBundleRecord>>();
  /** The language in which each layer has its names now, by its suffix. Missing for English. */
  readonly #languages = new Map<string, string>();
  /** How many files a layer lacks: that with its names, for which the English ones stand in, and that with its cities. */
  readonly #missing = new Map<string, number>();
  /** Layers of cities that have been asked for, whether they came or not. */
  readonly #cities = new Set<string>();

  /**
   * Undefined when the layer is there already; else a promise, which is rejected for areas that don't come. Cities and names that
   * don't come keep no map from being drawn.
   */
  load(basemap: string, layer: string, locale: string): Promise<void> | undefined {
    const [name, suffix] = [`${basemap}-${layer}`, getBundleSuffix(locale)];
    const isThere = hasLayer(basemap, layer) || this.#cities.has(name);
    if (layers.get(basemap)?.includes(layer)) {
      return isThere && this.#languages.get(name) === suffix ? undefined : this.#loadLayer(basemap, layer, suffix);
    }
    // A map that the page has registered comes with all that it has.
    if (isThere || layer === CITIES) return undefined;
    return Promise.reject(new Error(`There is no layer "${layer}" of a base map "${basemap}"`));
  }

  /** Asks again for names and cities that didn't come. Undefined when none are missing; else a promise that tells whether any have come. */
  retry(basemap: string, layer: string, locale: string): Promise<boolean> | undefined {
    const name = `${basemap}-${layer}`;
    const missing = this.#missing.get(name) ?? 0;
    if (missing === 0) return undefined;
    return this.#loadLayer(basemap, layer, getBundleSuffix(locale)).then(
      () => (this.#missing.get(name) ?? 0) < missing,
    );
  }

  async #loadLayer(basemap: string, layer: string, suffix: string | undefined): Promise<void> {
    const name = `${basemap}-${layer}`;
    const isThere = hasLayer(basemap, layer);
    const bundlePath = `resourceBundles/${capitalize(basemap)}${capitalize(layer)}Bundle_${suffix}`;
    // Many names are the same in several languages, so that not every layer has a file for each.
    const english: LabelBundleRecord = [basemap, layer, {}];
    const [map, bundle] = await Promise.all([
      isThere ? undefined : this.#loadMap(basemap, layer),
      suffix ? loadOnce(this.#bundles, bundlePath, english).catch(() => undefined) : english,
    ]);
    const [maps, , bundles] = PlxBaseMapManager._UNPROCESSED_MAPS;
    if (map) maps.push(map);
    if (layer === CITIES) this.#cities.add(name);
    // Without names of its own a language shows the English ones after another language, and before it those that the page has given.
    const names = bundle ?? english;
    if (names !== english || this.#languages.has(name)) bundles.push(names);
    this.#missing.set(name, (bundle ? 0 : 1) + (map || isThere ? 0 : 1));
    if (suffix) this.#languages.set(name, suffix);
    else this.#languages.delete(name);
  }

  async #loadMap(basemap: string, layer: string): Promise<BaseMapRecord | undefined> {
    const path = `kxthematicmap-${basemap}-${layer}`;
    if (layer !== CITIES) return loadOnce(this.#maps, path);
    const none: BaseMapRecord = [basemap, layer, {}, {}, null, null, 4, [0, 0, 0, 0]];
    return loadOnce(this.#maps, path, none).catch(() => undefined);
  }
}

export const baseMapFiles = new BaseMapFiles();
