import type { FormField } from '../../../layout/layoutField.ts';
import { isValues } from '../../../templates/record.ts';

export interface PhoneParts {
  countryCode?: FormField;
  areaCode?: FormField;
  number?: FormField;
  extension?: FormField;
}

// The first that a field's name contains says what it holds: a country code is no number.
const marks = [
  ['CountryCode', 'countryCode'],
  ['AreaCode', 'areaCode'],
  ['Number', 'number'],
  ['Extension', 'extension'],
] as const;

export function findParts(fields: readonly FormField[]): PhoneParts {
  const parts: PhoneParts = {};
  for (const field of fields) {
    const part = marks.find(([mark]) => field.name.includes(mark))?.[1];
    if (part) parts[part] = field;
  }
  return parts;
}

export interface Country {
  readonly territoryCode: string;
  /** The name of its picture. */
  readonly flag: string;
  /** As the record has it. */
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

/** As people write it, whether or not the plus sign is stored. */
export const writeDiallingCode = (code: unknown): string => `+${String(code ?? '').replace(/^\+/, '')}`;
