import { Config } from '../../kernel/l10n/config.ts';
import { PlxBaseMapManager } from '../baseMapManager.ts';
import type { BaseMapRecord, LabelBundleRecord } from '../baseMapRecord.ts';

const FOLDER = 'resources/internal-deps/plx/thematicMap/basemaps/';
const continent = ['continent', 'countries', 'cities'];

/** The base maps and their layers. Names come from applications, and only these become part of an address. */
const layers: ReadonlyMap<string, readonly string[]> = new Map([
  ['africa', continent],
  ['asia', continent],
  ['australia', continent],
  ['europe', continent],
  ['northAmerica', continent],
  ['southAmerica', continent],
  ['usa', ['country', 'states', 'counties', 'cities']],
  ['world', ['continents', 'countries', 'cities']],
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
  /** Layers whose names could not be loaded. They have the English ones meanwhile. */
  readonly #unnamed = new Set<string>();

  /** Undefined when the layer is there already; else a promise, which is rejected for one that doesn't come. */
  load(basemap: string, layer: string, locale: string): Promise<void> | undefined {
    const suffix = getBundleSuffix(locale);
    const isThere = Object.keys(PlxBaseMapManager.getLayerIds(basemap, layer)).length > 0;
    if (isThere && this.#languages.get(`${basemap}-${layer}`) === suffix) return undefined;
    if (!layers.get(basemap)?.includes(layer)) {
      return Promise.reject(new Error(`There is no layer "${layer}" of a base map "${basemap}"`));
    }
    return this.#loadLayer(basemap, layer, isThere, suffix);
  }

  /** Asks again for names that didn't come. Undefined when there are none; else a promise that tells whether they have come now. */
  retryNames(basemap: string, layer: string, locale: string): Promise<boolean> | undefined {
    const name = `${basemap}-${layer}`;
    if (!this.#unnamed.has(name)) return undefined;
    return this.#loadLayer(basemap, layer, true, getBundleSuffix(locale)).then(() => !this.#unnamed.has(name));
  }

  async #loadLayer(basemap: string, layer: string, isThere: boolean, suffix: string | undefined): Promise<void> {
    const name = `${basemap}-${layer}`;
    const bundlePath = `resourceBundles/${capitalize(basemap)}${capitalize(layer)}Bundle_${suffix}`;
    // Many names are the same in several languages, so that not every layer has a file for each.
    const english: LabelBundleRecord = [basemap, layer, {}];
    const [map, bundle] = await Promise.all([
      isThere ? undefined : loadOnce(this.#maps, `kxthematicmap-${name}`),
      suffix ? loadOnce(this.#bundles, bundlePath, english).catch(() => undefined) : english,
    ]);
    const [maps, , bundles] = PlxBaseMapManager._UNPROCESSED_MAPS;
    if (map) maps.push(map);
    // Without names of its own a language shows the English ones, also after another language.
    bundles.push(bundle ?? english);
    if (bundle) this.#unnamed.delete(name);
    else this.#unnamed.add(name);
    if (suffix) this.#languages.set(name, suffix);
    else this.#languages.delete(name);
  }
}

export const baseMapFiles = new BaseMapFiles();
