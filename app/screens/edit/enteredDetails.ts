import { type model, state, util } from 'vkcore';
import type { FormField, LayoutField } from '../../layout/layoutField.ts';
import { contactNames } from '../../records/form/contactName.ts';
import { isLocked } from '../../records/form/fieldLocks.ts';
import { formFieldsOf, isInline } from '../../records/form/formSections.ts';
import { findPrimaryMark } from '../../records/form/markedItems.ts';
import type { RecordForm } from '../../records/form/recordForm.ts';
import type { Changes } from '../../records/form/userEdits.ts';
import { toPairs } from '../../records/relation.ts';
import { FormattingService, isYes } from '../../shell/formatting/formattingService.ts';
import type { AddedItem } from '../../shell/navigationParameters.ts';
import { getCreateEnabledForChild } from '../../templates/contextualActions.ts';
import { fillField } from '../../templates/fill/fillField.ts';
import { slicesOf } from '../../templates/fill/fillForm.ts';
import { isEmpty, itemsOf, type Values } from '../../templates/record.ts';
import { showFlagAsText } from '../../templates/values/flagFacts.ts';
import { ListsOfValues } from '../../templates/values/listsOfValues.ts';

/** Something that the user has entered for a new record, and that the existing one lacks or has differently. */
export interface EnteredDetail {
  readonly label: string;
  /** Set if the detail replaces another one. Its texts are empty if there's no short name for them. */
  readonly replacement?: { readonly entered: string; readonly current: string };
  /** False if the existing record can't take the detail. */
  readonly isAddable: boolean;
  readonly values?: Values;
  /** Items to add. Those with a key are existing ones that change. */
  readonly items?: readonly AddedItem[];
}

/** Digits that two spellings of a phone number share. Country and area codes are often missing. */
const localDigits = 7;

/** Maximum length of a text in the message. */
const maxLength = 40;

const shorten = (text: string) => (text.length > maxLength ? `${text.slice(0, maxLength).trimEnd()}…` : text);

/** Returns the attributes that a field writes. Selectors write a key and the values that belong to it. */
const attributesOf = ({ name, props }: FormField): readonly string[] => [
  name,
  ...toPairs(props.fieldMapping).map(({ sourceKey }) => sourceKey),
];

/** Returns the same text for all spellings of a value. */
function normalize(value: unknown, displayType?: string): string {
  if (displayType === 'boolean') return String(isYes(value));
  if (displayType === 'datetime') return String(Date.parse(String(value)));
  const text = String(value ?? '')
    .trim()
    .toLowerCase();
  if (displayType === 'phone' || displayType === 'mobile') return text.replace(/\D/g, '').slice(-localDigits);
  return displayType === 'url' ? text.replace(/^(https?:\/\/)?(www\.)?|\/$/g, '') : text;
}

/** Returns a value as pages show it. */
function showValue(field: FormField, row: model.Row): string {
  const { value: _value, displayType: _displayType, icon: _icon, ...plan } = field;
  const objectType = row._getResourceName();
  const lovs = new ListsOfValues(slicesOf(state.store.getState().lov, objectType));
  const shown: LayoutField = { ...plan, hidden: false };
  fillField(shown, { objectType, values: row.currentValues, lovs, row });
  const text = showFlagAsText(shown).value?.peek();
  return shorten(typeof text === 'number' ? FormattingService.getInstance().formatCount(text) : String(text ?? ''));
}

/** Compares a field of the new record with the existing one. Undefined if there's nothing new. */
function compareField(
  field: FormField,
  entered: model.Row,
  existing: model.Row,
  changes: Changes,
): EnteredDetail | undefined {
  const { name, label = '', rawDisplayType, currencyField } = field;
  const [value, current] = [entered.get(name), existing.get(name)];
  const attributes = attributesOf(field);
  const [key, existingKey] = [entered, existing].map((row) => row.get(attributes[1] ?? name));
  const isSameRecord = !isEmpty(key) && util.isSameKey(key, existingKey);
  if (isEmpty(value) || isSameRecord || normalize(value, rawDisplayType) === normalize(current, rawDisplayType))
    return undefined;
  // The same number would be another amount.
  const hasOtherCurrency =
    currencyField !== undefined &&
    !(currencyField in changes) &&
    !isEmpty(existing.get(currencyField)) &&
    normalize(entered.get(currencyField)) !== normalize(existing.get(currencyField));
  const isAddable = !hasOtherCurrency && !isLocked(field, { row: existing, values: existing.currentValues });
  const detail = { label, isAddable, values: Object.fromEntries(attributes.map((each) => [each, entered.get(each)])) };
  if (isEmpty(current) || (rawDisplayType === 'boolean' && !isYes(current))) return detail;
  if (rawDisplayType === 'selectMany') {
    const choices = String(current).split(',');
    const newChoices = String(value)
      .split(',')
      .filter((choice) => !choices.includes(choice));
    return newChoices.length > 0 ? { ...detail, values: { [name]: [...choices, ...newChoices].join(',') } } : undefined;
  }
  // The user has recognized the record despite its other name.
  const { displayAttributes } = existing.getDefinition().typeDefinition;
  const isName = displayAttributes.some(({ id, importance }) => id === name && importance === 'primary');
  if (isName || contactNames.includes(name)) return undefined;
  return { ...detail, replacement: { entered: showValue(field, entered), current: showValue(field, existing) } };
}

interface EnteredItem {
  readonly values: Values;
  /** The same item of the existing record, if it has one. */
  readonly known?: Values | undefined;
}

/** Returns the new items of a child collection, and finds the existing record's items that are the same. */
function findEnteredItems(
  collection: string,
  change: Changes[string],
  entered: model.Row,
  existing: model.Row,
): readonly EnteredItem[] {
  const type = entered.getDefinition().typeDefinition.children.get(collection);
  if (!type || !('children' in change)) return [];
  const { primaryKey } = type;
  const blank = entered.createNewChildRow(collection);
  const ownNames = [...type.attributes.keys()].filter((name) => name !== primaryKey && name !== 'ConflictId');
  const existingItems = itemsOf(existing.currentValues, collection);
  return itemsOf(entered.currentValues, collection).flatMap((item) => {
    if (!change.children.some((each) => util.isSameKey(each.primaryKey, item[primaryKey]))) return [];
    const names = ownNames.filter((name) => !isEmpty(item[name]));
    // Defaults, marks and values that the server writes don't distinguish items.
    const enteredNames = names.filter(
      (name) => item[name] !== blank[name] && typeof item[name] !== 'boolean' && type.attributes.get(name)?.updatable,
    );
    const isSame = (other: Values) => enteredNames.every((name) => normalize(item[name]) === normalize(other[name]));
    const values = Object.fromEntries(names.map((name) => [name, item[name]]));
    return enteredNames.length === 0 ? [] : [{ values, known: existingItems.find(isSame) }];
  });
}

/** Returns the first part in which two addresses differ, usually the street. Both are empty for other items. */
function compareAddresses(...items: readonly [entered: Values, current: Values]) {
  const [entered, current] = items.map(({ FormattedAddress }) => String(FormattedAddress ?? '').split(', '));
  const index = entered?.findIndex((part, at) => part !== current?.[at]) ?? -1;
  return { entered: shorten(entered?.[index] ?? ''), current: shorten(current?.[index] ?? '') };
}

function compareItems(
  [collection, change]: readonly [string, Changes[string]],
  { row, sections }: RecordForm,
  existing: model.Row,
): readonly EnteredDetail[] {
  const enteredItems = findEnteredItems(collection, change, row, existing);
  const items = enteredItems.flatMap(({ values, known }) => (known ? [] : [values]));
  const { typeDefinition } = existing.getDefinition();
  const { label = '', labelSingular = '', primaryKey = '' } = typeDefinition.children.get(collection) ?? {};
  const existingItems = itemsOf(existing.currentValues, collection);
  const section = sections.peek().find((each) => 'child' in each && each.child?.name === collection);
  // A section with fields shows only the first item.
  const isAddable =
    section?.kind === 'child'
      ? getCreateEnabledForChild(section.template.contextualActions, existing)[0]
      : section?.kind !== 'inlineChild' || existingItems.length === 0;
  const describe = (each: readonly Values[]): EnteredDetail => ({
    label: each.length === 1 ? labelSingular : label,
    isAddable,
    items: each.map((values) => ({ collection, values })),
  });
  const mark = findPrimaryMark(typeDefinition, collection);
  const marked = enteredItems.find(({ values }) => mark?.isMarked(values));
  const current = existingItems.find((item) => mark?.isMarked(item));
  const isMoved = marked?.known ? marked.known !== current : current !== undefined && isAddable;
  if (!mark || !marked || !isMoved) return items.length > 0 ? [describe(items)] : [];
  const moved = marked.known ? { [primaryKey]: marked.known[primaryKey], ...mark.value } : marked.values;
  const others = items.filter((item) => item !== marked.values);
  return [
    {
      ...describe([moved]),
      label: mark.label,
      ...(current && { replacement: compareAddresses(marked.values, current) }),
    },
    ...(others.length > 0 ? [describe(others)] : []),
  ];
}

/** Returns the details that the existing record lacks or has differently, in the order of the form. */
export function findEnteredDetails(form: RecordForm, existing: model.Row): readonly EnteredDetail[] {
  const { row, sections } = form;
  const changes = form.findEnteredChanges();
  const fields = sections
    .peek()
    .filter((section) => !isInline(section))
    .flatMap(formFieldsOf)
    // Pictures are items of a child collection.
    .filter((field) => field.rawDisplayType !== 'avatar' && attributesOf(field).some((name) => name in changes));
  return [
    ...fields.flatMap((field) => compareField(field, row, existing, changes) ?? []),
    ...Object.entries(changes).flatMap((change) => compareItems(change, form, existing)),
  ];
}
