import { countryCodes } from './countryCodes.ts';

/** Common names of areas whose standard names are longer or unusual. */
const commonNames: Readonly<Record<string, string>> = {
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

/** Replaces letters that don't exist in English. Ids and names on the maps must not contain them. */
export const withoutMarks = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/\p{Mark}/gu, '')
    .replace(/[’‘ʻ]/g, "'")
    .replace(/[øØ]/g, 'o')
    .replace(/[ıł]/g, (letter) => (letter === 'ł' ? 'l' : 'i'));

/**
 * Returns the two letters by which `Intl` finds the name of a country. Undefined for areas that exist only on these
 * maps.
 */
export const lettersOf = (country: string): string | undefined => (country === 'SCG' ? 'RS' : lettersById.get(country));

export function nameCountry(country: string): string {
  const name = commonNames[country] ?? english.of(lettersOf(country) ?? '') ?? country;
  return withoutMarks(name).replace(' & ', ' And ');
}

/** Converts a name to a part of an id. */
export const idPart = (name: string): string =>
  withoutMarks(name)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '_');
