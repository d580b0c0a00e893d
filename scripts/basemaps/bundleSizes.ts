/** Languages of the label bundles: the suffixes of their file names, and their tags for `Intl`. */
export const languages: Readonly<Record<string, string>> = {
  ar: 'ar',
  cs: 'cs',
  da: 'da',
  de: 'de',
  el: 'el',
  es: 'es',
  fi: 'fi',
  fr: 'fr',
  fr_CA: 'fr-CA',
  hu: 'hu',
  it: 'it',
  iw: 'he',
  ja: 'ja',
  ko: 'ko',
  nl: 'nl',
  no: 'nb',
  pl: 'pl',
  pt: 'pt-PT',
  pt_BR: 'pt-BR',
  ro: 'ro',
  ru: 'ru',
  sk: 'sk',
  sv: 'sv',
  th: 'th',
  tr: 'tr',
  zh_CN: 'zh-Hans',
  zh_TW: 'zh-Hant',
};

/**
 * Number of names that each bundle translates, with one column per language in the order above. "x" means all names
 * that differ from the English ones. "-" means that there is no bundle, and the map shows the English names.
 */
const table = `
  africa/continent        1  1  -  -  1  1  1  1  -  -  0  1  1  1  -  -  1  -  -  -  1  -  -  -  -  1  -
  africa/countries        x  - 21  -  x  - 24  -  -  - 19  x  x  x  - 20  -  -  - 19  x  - 24  0  -  x  x
  africa/cities           x 11  5 13  x 18  7 11 11  9  7  x  x  x  4  2 25 24 35  1  x 14  7  0 18  x  x
  asia/continent          1  1  1  -  1  0  1  -  -  1  -  1  1  1  1  -  1  1  -  -  1  1  -  -  1  1  1
  asia/countries          x  -  -  -  x  -  -  -  -  - 27  x  x  x  - 25  -  -  -  -  x  - 32  0  -  x  -
  asia/cities             x  x 15 28  x 29 12 37 33  - 12  x  x  x 15  9 49 39 38  8  x  - 11  0 35  x  x
  australia/continent     1  1  1  -  1  0  -  1  -  1  -  1  1  1  1  -  -  1  -  -  1  -  -  -  1  1  1
  australia/countries     2  2  1  2  2  1  1  2  -  2  1  2  2  2  2  0  1  2  -  1  2  2  2  -  2  2  2
  australia/cities        2  0  -  -  2  -  -  -  -  -  -  2  2  2  -  -  -  1  -  -  2  -  -  -  1  2  2
  europe/continent        1  1  1  -  1  -  1  0  -  1  -  1  1  1  -  -  -  -  -  -  1  -  -  -  1  1  1
  europe/countries        x  - 34  -  x  - 31  -  -  - 32  x  x  -  - 28  -  -  -  -  x  -  -  0  -  -  -
  europe/cities           x 36 21 23  x 40 28 20 19 33 29  x  x  x 25 20 43 41 38 24  x 36 20  0 38  x  x
  northAmerica/continent  1  1  1  -  1  1  1  1  -  1  1  1  1  1  1  1  1  1  -  1  1  1  -  0  1  1  -
  northAmerica/countries  x  - 10 15  x  - 15 20  - 16 15  x  -  - 12 11 24  -  - 15  x  - 14  0  -  -  -
  northAmerica/cities     x  3  1  4  x  9  1  8 10  2  4  x  x  x  3  3  7  9  8  2  x  3  0  -  4  x  -
  southAmerica/continent  1  1  1  1  1  1  1  1  -  1  1  1  1  1  1  1  1  1  1  1  1  1  -  0  1  1  -
  southAmerica/countries  -  9  5  7  -  6  6 10 11  7  6  -  -  -  6  5 13 10 10  6  - 12  5  0 10 15 15
  southAmerica/cities     x  3  3  4  x  6  0  1  4  1  2  x  -  -  2  -  3  8  6  1  x  2  -  -  2  -  -
  usa/country             1  1  1  1  1  1  1  1  1  1  1  1  1  1  1  1  1  1  1  1  1  1  1  0  1  1  1
  usa/states              x 12  2  2  x  1  7 13 13  9  0  x  x  -  2  - 17 15 10  5  x 12  3  1  5  x  x
  usa/counties            x 35  x  4  x  3  2  x  x  0  8  x  x  1  2  -  x  x  x  x  x  6  -  1  x  -  -
  usa/cities              x  4  2  0  x  7  1  6  8  1  2  x  x  x  -  -  5  8 14  2  x  3  2  -  1  x  -
  world/continents        6  6  6  6  6  4  5  5  -  6  3  6  6  6  6  4  5  6  6  3  6  6  -  0  6  6  6
  world/countries         x  x  x  x  x  x  x  x  x  x  x  x  x  x  x  x  x  x  x  x  x  x  x  0  x  x  x
  world/cities            x  x 45  x  x  x 48  x  x  x 54  x  x  x 49 35  x  x  x 36  x  x 39  0  x  x  x
`;

/** Undefined if there is no bundle. */
export type BundleSize = number | undefined;

/**
 * The keys have the form "africa/countries", which is what `translateLayer` puts together from the
 * map and the layer of a record. A layer without a row gets no bundles at all. Trimming the table
 * first drops the line breaks at both ends, which would otherwise become rows with an empty key.
 */
export const bundleSizes: ReadonlyMap<string, Readonly<Record<string, BundleSize>>> = new Map(
  table
    .trim()
    .split('\n')
    .map((row) => {
      // The first cell is the key, and the others are the sizes. The row has to be trimmed before
      // it is split, since its indentation would otherwise yield an empty first cell and shift the
      // name of the layer into the sizes.
      const [layer = '', ...sizes] = row.trim().split(/\s+/);
      // Undefined and 0 are different cases, so callers have to compare with undefined. For
      // undefined, `translateLayer` writes no bundle. For 0, it returns a bundle without labels.
      // Infinity works as a limit because `slice(0, Infinity)` keeps all entries. A cell that is
      // missing at the end of a row counts as "-".
      const sizeOf = (size = '-') =>
        size === '-' ? undefined : size === 'x' ? Number.POSITIVE_INFINITY : Number(size);
      // Cells are matched to languages by position alone, so a new language needs a column at the
      // same place in every row. In the row of africa/countries, the cells "x", "-" and "21"
      // become Infinity for `ar`, undefined for `cs` and 21 for `da`.
      return [
        layer,
        Object.fromEntries(Object.keys(languages).map((language, index) => [language, sizeOf(sizes[index])])),
      ];
    }),
);
