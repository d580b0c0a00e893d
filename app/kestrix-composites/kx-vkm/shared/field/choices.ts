/*
 * Turns rows of a list of values into labelled choices, and a field's stored value into separate
 * codes. The field decides which columns hold code and label, and the data provider lets controls
 * filter the choices by label.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import type { FormField } from '../../../../layout/layoutField.ts';
import { noChoice, type Values } from '../../../../templates/record.ts';
import { columnsOf } from '../../../../templates/values/listsOfValues.ts';
import type { FieldProperties } from './formInput.ts';

export { noChoice };

/** Properties of inputs that let users choose from a list of values. */
export interface ChoiceProperties extends FieldProperties {
  readonly lovData?: readonly Values[];
}

export interface Choice {
  readonly label: string;
  readonly value: unknown;
  readonly icon?: string;
}

export function choicesOf(field: FormField, rows: readonly Values[] = []): readonly Choice[] {
  const { code, meaning } = columnsOf(field);
  return rows.map((row) => ({
    label: String(row[meaning] ?? ''),
    value: row[code],
    ...(typeof row.icon === 'string' && { icon: row.icon }),
  }));
}

/** Fields with several values store their codes in one text. */
export const splitCodes = (value: unknown): readonly unknown[] => {
  // A single value that isn't text, such as 7, becomes [7].
  if (typeof value !== 'string') return value === undefined || value === null ? [] : [value];
  // 'A,B' gives ['A', 'B']. Codes aren't trimmed, so a space after the comma would stay in the
  // code.
  return value === '' || value === noChoice ? [] : value.split(',');
};

export const toDataProvider = (choices: readonly Choice[]) =>
  new ArrayDataProvider(choices, { keyAttributes: 'value', textFilterAttributes: ['label'] });
