import { observableArray } from 'kxs/kxobservable';
import { say } from '../../../i18n/recurrenceForm.ts';
import type { KeyOf } from '../../../i18n/translate.ts';
import type { FormField } from '../../../layout/layoutField.ts';
import { makeOwnField } from '../../../records/form/ownField.ts';
import { replaceItems } from '../../../templates/templateItem.ts';

/** A field that stands for several attributes, or for a part of one. It waits until the rule of a series needs it. */
export function makeChoice(
  name: string,
  label: KeyOf<typeof say>,
  options: readonly (readonly [code: string, meaning: KeyOf<typeof say>])[],
): FormField {
  const choices = options.map(([LookupCode, meaning]) => ({ LookupCode, Meaning: say(meaning) }));
  const field = makeOwnField({ name, label: say(label), displayType: 'selectOne', choices });
  field.hidden.value = true;
  return field;
}

/** Lets people choose a day of the month by its number. */
export function offerDays(field: FormField, last: number): void {
  field.rawDisplayType = 'selectOne';
  field.displayType.value = 'selectOne';
  field.lovData ??= observableArray<unknown>();
  const days = Array.from({ length: last }, (_, index) => ({ LookupCode: index + 1, Meaning: String(index + 1) }));
  if (field.lovData.peek().length !== last) replaceItems(field.lovData, days);
}
