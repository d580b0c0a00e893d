import { countryCodes } from './countryCodes.ts';

/** Names in everyday use, where the standard's are longer or unusual. */
const everyday: Readonly<Record<string, string>> = {
  COD: 'Democratic Republic of the Congo',
  COG: 'Republic of the Congo',
  GAZ: 'Gaza Strip',
  GOL: 'Golan Heights',
  HKG: 'Hong Kong',
  MAC: 'Macau',
  MMR: 'Myanmar',
  PSE: 'Palestine',
  SCG: 'Serbia',
  TUR: 'Turkey',
  UNN: 'UN Neutral Zone',
  WES: 'West Bank',
};

const lettersById = new Map(countryCodes.map(({ id, letters }) => [id, letters]));
const english = new Intl.DisplayNames('en', { type: 'region' });

/** Ids and names of the maps are written in the letters of English. */
export const withoutMarks = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/\p{Mark}/gu, '')
    .replace(/[’‘ʻ]/g, "'")
    .replace(/[øØ]/g, 'o')
    .replace(/[ıł]/g, (letter) => (letter === 'ł' ? 'l' : 'i'));

/** Two letters by which the standard's names are found. The areas of the maps' own have none. */
export const lettersOf = (country: string): string | undefined => (country === 'SCG' ? 'RS' : lettersById.get(country));

export function nameCountry(country: string): string {
  const name = everyday[country] ?? english.of(lettersOf(country) ?? '') ?? country;
  return withoutMarks(name).replace(' & ', ' And ');
}

/** The part of an id that comes from a name. */
export const idPart = (name: string): string =>
  withoutMarks(name)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '_');
