import { batch, Observable, observable, observableArray, unwrap } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import { evaluateExpression } from '../../layout/expressions.ts';
import type { Changeable, FormField, FormFieldProps, LayoutField } from '../../layout/layoutField.ts';
import type { FieldSetTemplate, InlineChildSection } from '../../layout/layoutTemplate.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { isEmpty, isValues, itemsOf, noChoice, rowOf, type ShownRecord, type Values } from '../record.ts';
import { replaceItems } from '../templateItem.ts';
import { readWholeDays } from '../values/activityDates.ts';
import { columnsOf, keepAllowed, ListsOfValues, type LovSlices } from '../values/listsOfValues.ts';
import { write, writeRateLimited } from '../values/liveValue.ts';
import { showNewName } from '../values/pendingNames.ts';
import type { FieldSource } from './fieldSource.ts';
import type { AllLovs } from './fillDetail.ts';
import { fillChildSection, fillEach, prepareRelated } from './sections.ts';

/** Maximum number of choices that fit next to each other. */
const maxTags = 5;

const toObservable = <Value>(value: Changeable<Value>): Observable<Value> =>
  value instanceof Observable ? value : observable(value);

/**
 * Adds the record's current value to the choices if it's no longer permitted, so that the field doesn't look empty.
 * Leaves it out if the choices depend on another field.
 */
function addCurrentValue(field: LayoutField, value: unknown, list: readonly Values[], allowed: readonly Values[]) {
  const { rawDisplayType, parentLovName } = field;
  const { code, meaning } = columnsOf(field);
  const isCurrentValue = (entry: Values) => String(entry[code]) === String(value);
  const hasSingleValue = rawDisplayType === 'selectOne' || rawDisplayType === 'selectTag';
  if (!hasSingleValue || parentLovName || isEmpty(value) || value === noChoice || allowed.some(isCurrentValue))
    return allowed;
  const current = field.lovData?.peek().filter(isValues) ?? [];
  const currentEntry = [...list, ...current].find(isCurrentValue) ?? { [code]: value, [meaning]: value };
  return [currentEntry, ...allowed];
}

/**
 * Fills a field's choices from its list of values. If the list hasn't arrived, the previous choices stay, unless they
 * depend on another field, whose value may have changed.
 */
export function offerChoices(field: LayoutField, source: Omit<FieldSource, 'row'>): void {
  const list = source.lovs.find(field, source);
  field.lovData ??= observableArray<unknown>();
  if (!list) {
    if (field.parentLovName) replaceItems(field.lovData, []);
    return;
  }
  const allowed = keepAllowed(source.objectType, field.name, list);
  const choices = addCurrentValue(field, source.values[field.name], list, allowed);
  replaceItems(field.lovData, choices);
  if (field.rawDisplayType !== 'selectTag' || choices.length <= maxTags) return;
  field.rawDisplayType = 'selectOne';
  field.displayType = write(field.displayType, 'selectOne');
}

/** Resets the validation state for a new value. */
const resetValidity = (props: FormFieldProps) =>
  Object.assign(props, {
    valid: write(props.valid, true),
    touched: write(props.touched, false),
    invalidMessage: write(props.invalidMessage, ''),
    // Not reset, because a text that can't be parsed stays in the input.
    unreadable: props.unreadable ?? observable(''),
  });

/** Whether the field has already been filled by a form. */
export const isFormField = (field: LayoutField): field is FormField =>
  field.value !== undefined && field.props?.touched !== undefined;

/** Fields for the product group, by object type or child collection. They show the product instead if it has a name. */
const productFields: Readonly<Record<string, string | undefined>> = {
  serviceRequests: 'ProdGroupName',
  ChildRevenue: 'ProdGroupName',
  WqjProdAssoc1: 'ProductGroupName',
};

function readProduct(name: string, { values, childName }: FieldSource): unknown {
  const { Description, ProductItemDescription } = values;
  const product = childName && !isEmpty(Description) ? Description : ProductItemDescription;
  return isEmpty(product) ? values[name] : product;
}

function readValue(field: LayoutField, source: FieldSource): unknown {
  const { objectType, values, childName } = source;
  const { name, props, rawDisplayType } = field;
  if (rawDisplayType === 'selector' && productFields[childName ?? objectType] === name)
    return readProduct(name, source);
  const item = rawDisplayType === 'avatar' ? itemsOf(values, props?.childName).at(-1) : undefined;
  const value = item ? item[name] : values[name];
  if (rawDisplayType === 'selector') return showNewName(value, values);
  const isMoment = unwrap(field.type) === 'datetime' && typeof value === 'string' && value !== '';
  return isMoment ? FormattingService.getInstance().dateToLocalISO(value) : value;
}

/** Fills a field of a form. Values that the user has changed stay. */
export function fillFormField(field: LayoutField, source: FieldSource): FormField {
  if (field.isLov) offerChoices(field, source);
  const value = readValue(field, source);
  if (field.rawDisplayType === 'avatar') {
    field.avatarId = value;
    field.imgValue ??= observable('');
    field.type = toObservable(field.type instanceof Observable ? field.type : 'string');
  }
  if (field.currencyField) {
    const currency = source.values[field.currencyField] ?? source.row?.get(field.currencyField);
    field.currency = typeof currency === 'string' ? currency : undefined;
    const [companyCurrency] = FormattingService.getInstance().getCurrencyNames();
    const isForeign = source.childName !== undefined && field.currency !== companyCurrency;
    field.foreignCurrency = write(field.foreignCurrency, isForeign ? field.currency : undefined);
  }
  const { pastWhen, plannedWhen, startField } = field;
  const isTrue = (when: true | string) => when === true || Boolean(source.row && evaluateExpression(when, source.row));
  if (startField) field.getStart = () => source.row?.get(startField);
  if (pastWhen) field.isInPast = isTrue(pastWhen);
  if (plannedWhen) field.isPlanned = isTrue(plannedWhen);
  if (isFormField(field) && field.props.touched.peek()) return field;
  if (field.rawDisplayType === 'selector') field.selectorReadOnly = toObservable(field.selectorReadOnly ?? false);
  return Object.assign(field, {
    value: writeRateLimited(field.value, value),
    displayType: field.displayType ?? observable(field.rawDisplayType),
    mandatory: toObservable(field.mandatory ?? false),
    readonly: toObservable(field.readonly ?? false),
    hidden: toObservable(field.hidden),
    props: resetValidity(field.props ?? {}),
  });
}

/** Shows the first item of a child collection, or an empty one that the user can fill in. */
function fillInlineChild({ child, items }: InlineChildSection, source: FieldSource): void {
  const [values = {}] = itemsOf(source.values, child.name);
  for (const field of items) fillFormField(field, { ...source, values, childName: child.name });
  if (child.itemKey) child.itemKey.value = write(child.itemKey.value, values[child.itemKey.name]);
}

/** Forms of wrap-ups also contain the fields of their interaction. */
export const slicesOf = (slices: AllLovs, objectType: string): LovSlices | undefined =>
  objectType === 'wrapUps' ? { ...slices.wrapUps, ...slices.interactions } : slices[objectType];

/**
 * Fills a form with a record. If `childName` is set, the record is an item of that child collection, and `parent` is
 * the record that contains it.
 */
export function populateRowDataIntoEditTemplates(
  sections: readonly FieldSetTemplate[],
  record: (ShownRecord & { readonly parent?: model.Row }) | undefined,
  slices: AllLovs,
  objectType: string,
  childName?: string,
): void {
  if (!record) return;
  const row = rowOf(record);
  const lovs = new ListsOfValues(slicesOf(slices, objectType));
  const values = readWholeDays(objectType, record.currentValues);
  const source = { objectType, values, lovs, row: row ?? record.parent, childName };
  const fill = (section: FieldSetTemplate) => {
    if (section.kind === 'collection') for (const field of section.items) fillFormField(field, source);
    else if (section.kind === 'inlineChild') fillInlineChild(section, source);
    else if (section.kind === 'child' && row) fillChildSection(section, row, objectType, lovs);
    else if (section.kind === 'related') prepareRelated(section);
  };
  batch(() => fillEach(sections, row, fill));
}
