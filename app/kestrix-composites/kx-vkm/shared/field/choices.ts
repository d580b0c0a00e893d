import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import type { FormField } from '../../../../layout/layoutField.ts';
import type { Values } from '../../../../templates/record.ts';
import type { FieldProperties } from './formInput.ts';

/** What inputs are given that let the user choose from a list of values. */
export interface ChoiceProperties extends FieldProperties {
  readonly lovData?: readonly Values[];
}

/** Stands in a field for none of the values of its list. */
export const noChoice = '(none)';

export interface Choice {
  readonly label: string;
  readonly value: unknown;
}

export function choicesOf(
  { lookupAttribute = 'LookupCode', meaningAttribute = 'Meaning' }: FormField,
  rows: readonly Values[] = [],
): readonly Choice[] {
  return rows.map((row) => ({ label: String(row[meaningAttribute] ?? ''), value: row[lookupAttribute] }));
}

export const offer = (choices: readonly Choice[]) =>
  new ArrayDataProvider(choices, { keyAttributes: 'value', textFilterAttributes: ['label'] });
