import { batch, type ObservableArray } from 'kxs/kxobservable';
import type { LayoutField } from '../../layout/layoutField.ts';
import type { FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import { isEmpty, type Values } from '../record.ts';
import { fieldsOf, type TemplateItem } from '../templateItem.ts';
import { ListsOfValues, type LovSlices } from '../values/listsOfValues.ts';
import { offerChoices } from './fillForm.ts';

/** Field whose list of values has arrived. */
type ArrivedField = Pick<LayoutField, 'name'>;

const fieldsNamed = (template: object, { name }: ArrivedField) =>
  fieldsOf(template).filter((field) => field.isLov && field.name === name);

/** Returns the values that a card's fields were filled with. */
const valuesOf = (card: object): Values =>
  Object.fromEntries(fieldsOf(card).map(({ name, rawValue }) => [name, rawValue?.peek()]));

/** `searchResult` is the record as sent by the search service. */
function showMeaning(
  field: LayoutField,
  lovs: ListsOfValues,
  values: Values,
  childName?: string,
  searchResult?: Values | null,
) {
  const code = field.rawValue?.peek();
  const meaning = lovs.read(field, code, { values, childName, searchResult });
  if (isEmpty(meaning) || !field.value) return;
  // Keeps the text from the search service if the code is no longer in the list.
  if (meaning === code && !isEmpty(field.value.peek())) return;
  field.value.value = meaning;
  if (field.ariaLabel) field.ariaLabel.value = meaning;
}

/** Replaces codes on a record's page with their meanings. */
export function populateLovDataIntoDetailTemplate(
  sections: readonly FieldSetTemplate[],
  arrived: ArrivedField,
  slices: LovSlices | undefined,
  values: Values,
  childName?: string,
  searchResult?: Values | null,
): void {
  const lovs = new ListsOfValues(slices);
  for (const section of sections) {
    for (const field of fieldsNamed(section, arrived)) showMeaning(field, lovs, values, childName, searchResult);
  }
}

/** Replaces codes on the cards of a list with their meanings. */
export function populateLovDataIntoListTemplate(
  items: ObservableArray<TemplateItem>,
  arrived: ArrivedField,
  slices: LovSlices | undefined,
  childName?: string,
): void {
  const lovs = new ListsOfValues(slices);
  batch(() => {
    for (const card of items.peek()) {
      for (const field of fieldsNamed(card, arrived)) showMeaning(field, lovs, valuesOf(card), childName);
    }
  });
}

/** Fills the choices of a field whose list of values arrived after the form was opened. */
export function populateLovDataIntoEditTemplate(
  sections: readonly FieldSetTemplate[],
  arrived: ArrivedField,
  slices: LovSlices | undefined,
  values: Values,
  objectType: string,
  childName?: string,
): void {
  const lovs = new ListsOfValues(slices);
  const field = sections.flatMap(fieldsOf).find(({ name }) => name === arrived.name);
  if (field) offerChoices(field, { objectType, values, lovs, childName });
}
