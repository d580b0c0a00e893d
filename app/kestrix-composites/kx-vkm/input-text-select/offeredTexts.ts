import { Config } from 'kxs/kxconfig';
import { say } from '../../../i18n/forms.ts';
import type { Values } from '../../../templates/record.ts';
import { OTHER_VALUE_NO_RESULT } from '../../../vocabulary/serverNames.ts';

export interface ChoiceOption {
  readonly value: unknown;
  readonly label: string;
  /** Only for countries: the name of the flag. */
  readonly icon?: string;
  /** Reported together with the choice. */
  readonly rowValue?: unknown;
  /** Names that users may type instead of the label, in lower case. */
  readonly otherNames?: readonly string[];
}

/** Common names of countries that their official names don't contain, by country code. */
const commonNames: Readonly<Record<string, readonly string[]>> = {
  AE: ['uae', 'emirates'],
  CI: ['ivory coast'],
  CZ: ['czech republic'],
  GB: ['uk', 'great britain', 'britain', 'england', 'scotland', 'wales', 'northern ireland'],
  IE: ['eire', 'éire', 'republic of ireland'],
  NL: ['holland', 'the netherlands'],
  TR: ['turkey'],
  US: ['usa', 'america'],
};

const textOf = (value: unknown) => String(value ?? '');

export const countriesOf = (rows: readonly Values[]): readonly ChoiceOption[] =>
  rows
    .filter(({ TerritoryCode }) => TerritoryCode)
    .map(({ TerritoryCode, TerritoryShortName }) => ({
      value: TerritoryCode,
      label: textOf(TerritoryShortName),
      icon: `flg-${textOf(TerritoryCode).toLowerCase()}`,
      otherNames: commonNames[textOf(TerritoryCode)] ?? [],
    }));

export const placesOf = (places: readonly Values[], rowAttribute = ''): readonly ChoiceOption[] =>
  places.map((place) => ({
    value: place.value,
    label: textOf(place.label) || textOf(place.value),
    rowValue: place[rowAttribute],
  }));

const fold = (name: string) => name.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** Returns the country's names in its own language and in the user's, such as "Deutschland", without accents. */
function foreignNamesOf({ icon, value }: ChoiceOption): readonly string[] {
  const code = textOf(value);
  if (!icon || !/^[A-Z]{2}$/.test(code)) return [];
  const { language } = new Intl.Locale(`und-${code}`).maximize();
  return [language, Config.getLocale()].map((locale) =>
    fold(new Intl.DisplayNames([locale], { type: 'region' }).of(code) ?? ''),
  );
}

/** Returns the option with this name or code, in upper or lower case. */
function findOption(options: readonly ChoiceOption[], text: string): ChoiceOption | undefined {
  const name = text.toLowerCase();
  const isNamed = (part: unknown) => textOf(part).toLowerCase() === name;
  return (
    options.find(({ label }) => isNamed(label)) ??
    options.find(({ value, otherNames = [] }) => isNamed(value) || otherNames.includes(name))
  );
}

/** Returns the country with this name or code. The name can be in the country's own language or in the user's. */
export const findCountry = (countries: readonly ChoiceOption[], text: string): ChoiceOption | undefined =>
  findOption(countries, text) ?? countries.find((country) => foreignNamesOf(country).includes(fold(text)));

/** Returns the place with this name. Undefined if there are several. */
export function findPlace(places: readonly ChoiceOption[], name: string): ChoiceOption | undefined {
  const [place, ...others] = places.filter(({ value }) => fold(textOf(value)) === fold(name));
  return others.length === 0 ? place : undefined;
}

/**
 * Puts the option with exactly this name or code first, then the names that begin with the text. Returns the original
 * option objects, so that the list keeps their rows.
 */
export function filterOptions(options: readonly ChoiceOption[], text: string): readonly ChoiceOption[] {
  const searchText = text.toLowerCase();
  const named = findOption(options, text);
  const matches = options.filter(
    (option) =>
      option === named || [option.value, option.label].some((part) => textOf(part).toLowerCase().includes(searchText)),
  );
  if (matches.length === 0)
    return options.filter((option) => foreignNamesOf(option).some((name) => name.startsWith(fold(text))));
  const rankOf = (option: ChoiceOption) =>
    option === named ? 0 : option.label.toLowerCase().startsWith(searchText) ? 1 : 2;
  return matches.sort((one, other) => rankOf(one) - rankOf(other));
}

/** Returns an option that clears the field, for places that aren't in the list. */
export const otherOption = (): ChoiceOption => ({ value: OTHER_VALUE_NO_RESULT, label: say('labels.OTHER') });
