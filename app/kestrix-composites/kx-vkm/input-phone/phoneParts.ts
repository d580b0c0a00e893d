import type { FormField } from '../../../layout/layoutField.ts';
import { isValues } from '../../../templates/record.ts';

export interface PhoneParts {
  countryCode?: FormField;
  areaCode?: FormField;
  number?: FormField;
  extension?: FormField;
}

// The order matters: the name of a country code's field may also contain "Number".
const partNames = [
  ['CountryCode', 'countryCode'],
  ['AreaCode', 'areaCode'],
  ['Number', 'number'],
  ['Extension', 'extension'],
] as const;

export function findParts(fields: readonly FormField[]): PhoneParts {
  const parts: PhoneParts = {};
  for (const field of fields) {
    const part = partNames.find(([namePart]) => field.name.includes(namePart))?.[1];
    if (part) parts[part] = field;
  }
  return parts;
}

export interface Country {
  readonly territoryCode: string;
  /** Name of its image. */
  readonly flag: string;
  /** As stored in the record. */
  readonly diallingCode: unknown;
  readonly name: string;
}

export const countriesOf = (rows: readonly unknown[]): readonly Country[] =>
  rows
    .filter(isValues)
    .filter(({ TerritoryCode }) => TerritoryCode)
    .map(({ TerritoryCode, PhoneCountryCode, TerritoryShortName }) => ({
      territoryCode: String(TerritoryCode),
      flag: `flg-${String(TerritoryCode).toLowerCase()}`,
      diallingCode: PhoneCountryCode,
      name: String(TerritoryShortName ?? ''),
    }));

/** Returns the digits after the international prefix, such as "+" or "00". Empty without a prefix. */
const readInternational = (number: string): string => /^\s*(?:\+|00)\s*(\d.*)$/.exec(number)?.[1] ?? '';

/** Returns the code of a country with which the number begins, such as "353" for "+353 87 123 4567". */
export function findDiallingCode(number: string, countries: readonly Country[]): string | undefined {
  const codes = countries.map(({ diallingCode }) => writeDiallingCode(diallingCode).slice(1));
  const digits = readInternational(number);
  return codes.filter((code) => code && digits.startsWith(code)).sort((a, b) => b.length - a.length)[0];
}

export function withoutDiallingCode(number: string, countries: readonly Country[]): string {
  const code = findDiallingCode(number, countries);
  return code
    ? readInternational(number)
        .slice(code.length)
        .replace(/^[\s-]*(\(0\))?\s*/, '')
    : number;
}

/** Returns the code with a plus sign, whether or not the sign is stored. */
export const writeDiallingCode = (code: unknown): string => `+${String(code ?? '').replace(/^\+/, '')}`;
