import { observable, observableArray } from 'kxs/kxobservable';
import type { TextKey } from '../../../i18n/textKey.ts';
import { translate } from '../../../i18n/translate.ts';
import type { FormField } from '../../../layout/layoutField.ts';
import { replaceItems } from '../../../templates/templateItem.ts';

/** A field of the form that stands for several attributes, or for a part of one. */
export function makeChoice(
  name: string,
  label: TextKey,
  options: readonly (readonly [code: string, meaning: TextKey])[],
): FormField {
  return {
    name,
    label: translate(label),
    rawDisplayType: 'selectOne',
    showLabel: true,
    isLov: true,
    nullable: false,
    lovData: observableArray<unknown>(
      options.map(([LookupCode, meaning]) => ({ LookupCode, Meaning: translate(meaning) })),
    ),
    value: observable<unknown>(null),
    displayType: observable('selectOne'),
    mandatory: observable(false),
    readonly: observable(false),
    hidden: observable(true),
    props: { valid: observable(true), touched: observable(false), invalidMessage: observable('') },
  };
}

/** Lets people choose a day of the month by its number. */
export function offerDays(field: FormField, last: number): void {
  field.rawDisplayType = 'selectOne';
  field.displayType.value = 'selectOne';
  field.lovData ??= observableArray<unknown>();
  const days = Array.from({ length: last }, (_, index) => ({ LookupCode: index + 1, Meaning: String(index + 1) }));
  if (field.lovData.peek().length !== last) replaceItems(field.lovData, days);
}
