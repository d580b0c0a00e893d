import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { BaseMapLabels, BaseMapRecord, LabelBundleRecord } from '../../libs/kx/thematic-map/baseMapRecord.ts';
import { bundleSizes, languages } from './bundleSizes.ts';
import { lettersOf, withoutMarks } from './names.ts';

type Names = Readonly<Record<string, string>>;

/** `Intl` identifies continents by the numbers of the United Nations. */
const continentNumbers: Names = { AF: '002', AS: '142', AU: 'AU', EU: '150', NA: '003', SA: '005' };

/** Areas that use their short names, since the full ones in `Intl` contain their political status. */
const areasWithShortNames = new Set(['HKG', 'MAC', 'PSE']);

/** Cities of the USA, and counties of the same name, whose translations are those from the map of North America. */
const citiesOfUsa = new Set(
  `GA_ATLANTA, MD_BALTIMORE, MA_BOSTON, IL_CHICAGO, TX_DALLAS, CO_DENVER, MI_DETROIT, TX_HOUSTON, CA_LOS_ANGELES, FL_MIAMI,
  NY_NEW_YORK, PA_PHILADELPHIA, CA_SAN_FRANCISCO, WA_SEATTLE, MO_ST__LOUIS, DC_WASHINGTON`
    .split(',')
    .map((id) => id.trim()),
);

/** Abbreviations that differ from the ids. All others are the ids themselves. */
const shortNames: Readonly<Record<string, Names>> = {
  ar: { USA: 'الولايات المتحدة' },
  cs: { NA: 'SA', SA: 'JA' },
  el: { USA: 'ΗΠΑ' },
  es: { USA: 'EE. UU.' },
  iw: { USA: 'ארה״ב' },
  nl: { AS: 'AZ', SA: 'ZA' },
  pl: { USA: 'U.S.A.' },
  pt_BR: { SA: 'AS', USA: 'EUA' },
  ro: { NA: 'AN' },
  ru: { AF: 'АФ', AS: 'АЗ', AU: 'АВ', EU: 'ЕВ', NA: 'СА', SA: 'ЮА' },
  tr: { AS: 'Asya' },
};

function createTranslator(language: string): (layer: string, id: string) => string | undefined {
  const ownNames: Names = JSON.parse(readFileSync(join(import.meta.dirname, 'placeNames', `${language}.json`), 'utf8'));
  const tag = languages[language];
  const fullNames = new Intl.DisplayNames(tag, { type: 'region' });
  const abbreviatedNames = new Intl.DisplayNames(tag, { type: 'region', style: 'short' });
  return (layer, id) => {
    if (ownNames[id]) return ownNames[id];
    if (layer === 'cities' || layer === 'counties') {
      return citiesOfUsa.has(id) ? ownNames[id.replace(/^.._/, 'USA_')] : undefined;
    }
    const region = layer.startsWith('continent') ? continentNumbers[id] : lettersOf(id);
    if (layer === 'states' || !region) return undefined;
    const name = (areasWithShortNames.has(id) ? abbreviatedNames : fullNames).of(region);
    // If a language has no name for an area, `Intl` returns the letters.
    return name === region ? undefined : name;
  };
}

/** Returns how much of the English name is also the beginning of the other name, from 0 to 1. */
function likeness(name: string, englishName: string): number {
  const [a, b] = [name, englishName].map((text) => withoutMarks(text).toLowerCase());
  const differing = [...(b ?? '')].findIndex((letter, index) => letter !== a?.[index]);
  return differing < 0 ? 1 : differing / englishName.length;
}

function translate(labels: BaseMapLabels, layer: string, language: string, size: number): BaseMapLabels {
  const translator = size > 0 ? createTranslator(language) : () => undefined;
  const differing = Object.entries(labels).flatMap(([id, [short, name]]) => {
    const translation = translator(layer, id);
    if (!translation || translation === name) return [];
    const shortName = layer === 'countries' ? short : (shortNames[language]?.[id] ?? short);
    return [{ id, label: [shortName, translation] as const, likeness: likeness(translation, name) }];
  });
  // If the bundle doesn't contain all names, leaves out those that are most similar to the English ones.
  const included = new Set(differing.toSorted((a, b) => a.likeness - b.likeness).slice(0, size));
  return Object.fromEntries(differing.filter((entry) => included.has(entry)).map(({ id, label }) => [id, label]));
}

export interface Bundle {
  readonly language: string;
  readonly record: LabelBundleRecord;
}

/** Translates the labels of a layer into all languages that have a bundle for it. */
export const translateLayer = ([basemap, layer, labels]: BaseMapRecord): readonly Bundle[] =>
  Object.entries(bundleSizes.get(`${basemap}/${layer}`) ?? {}).flatMap(([language, size]) =>
    size === undefined ? [] : [{ language, record: [basemap, layer, translate(labels, layer, language, size)] }],
  );
