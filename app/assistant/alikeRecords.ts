import type { model } from 'vkcore';
import { getTranslatedText } from './texts.ts';

const cardValues = ['AccountName', 'JobTitle'];
/** Values that aren't on the cards of contacts. */
const hiddenValues = ['MobileNumber', 'WorkPhoneNumber', 'EmailAddress'];

const describe = (row: model.Row): string =>
  JSON.stringify([row.getPrimaryDisplayAttributeName(), ...cardValues.map((name) => row.get(name))]);

/** Says what distinguishes people whose cards look the same, such as duplicates in the CRM. */
export function distinguishAlike(rows: readonly model.Row[]): readonly string[] {
  const groups = new Map<string, readonly model.Row[]>();
  for (const row of rows) groups.set(describe(row), [...(groups.get(describe(row)) ?? []), row]);
  return [...groups.values()].flatMap((alike) => {
    const isDifferent = (name: string) =>
      new Set(alike.map((row) => row.get(name)).filter(Boolean)).size === alike.length;
    const name = alike.length > 1 ? hiddenValues.find(isDifferent) : undefined;
    if (!name) return [];
    return alike.map((row) =>
      getTranslatedText('VK_ALIKE', { NUMBER: rows.indexOf(row) + 1, VALUE: String(row.get(name)) }),
    );
  });
}
