import { type model, state, util } from 'vkcore';
import { say as flagTexts } from '../../i18n/formatting.ts';
import { say } from '../../i18n/pendingSync.ts';
import { textOf } from '../../kestrix-composites/kx-vkm/shared/richText.ts';
import { decodeBase64 } from '../../shell/formatting/base64.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { findAddressParts } from '../../templates/jointValues.ts';
import { isEmpty, isValues, itemsOf, type Values } from '../../templates/record.ts';
import { readWholeDays } from '../../templates/values/activityDates.ts';
import { getFormattedItemValue } from '../../templates/values/formatValue.ts';
import { ListsOfValues } from '../../templates/values/listsOfValues.ts';
import { isEncoded, nameItem, newValues } from './changeDetails.ts';

/** A field that the user and another user have changed at the same time, or on whose value the user's change relies. */
export interface ConflictingField {
  readonly label: string;
  /** Undefined if only the other user has changed the field. */
  readonly ownValue?: string;
  /** Undefined if only the user has changed the field. */
  readonly otherValue?: string;
}

/** Attributes that repeat the parts of an address. */
const repeatedParts = /^Formatted(Multiline)?Address$/;

/** Contains the whole phone number of a lead's contact. Its parts would be shown without each other. */
const phoneName = 'PrimaryContactFormattedPhoneNumber';
const phoneParts = /^PrimaryContactPhone/;

/** Matches read-only copies of the main address, whose parts are in the list of addresses, too. */
const copiedParts = /^(AddressLine\d|City|State|County|Country|PostalCode)$/;

/** Distinguishes fields of several items, such as the quantities of two products. */
function addItemName({ label, ownValue = '', otherValue = '' }: ConflictingField, itemName = ''): string {
  // Notes and addresses have no other name than their text.
  const start = itemName.replace(/…$/, '');
  const isNamed = start !== '' && !ownValue.startsWith(start) && !otherValue.startsWith(start);
  return isNamed ? say('pendingSync.FIELD_OF_ITEM', label, itemName) : label;
}

/** Returns the other user's values of each item, by its key. The queue has an entry for each attribute. */
function mergeItems(entries: unknown): ReadonlyMap<unknown, Values> {
  const items = new Map<unknown, Values>();
  for (const { _id, ...values } of Array.isArray(entries) ? entries.filter(isValues) : [])
    items.set(_id, { ...items.get(_id), ...values });
  return items;
}

interface Options {
  /** Whether another user has deleted the item with this key. */
  readonly isDeleted?: (key: unknown) => boolean;
  /** Earlier states of the record, to find the names of deleted items. */
  readonly base?: readonly Values[] | undefined;
  /**
   * Names of the user's changes that rely on the other user's values. Undefined to leave out fields that differ alone.
   */
  readonly dependentNames?: readonly string[] | undefined;
}

/**
 * Returns the fields of a record in which the user's `changes` differ from those of another user, or rely on them.
 * Leaves out keys and codes whose texts are unknown.
 */
export function findConflictingFields(
  row: model.Row,
  changes: Values,
  otherValues: Values,
  { isDeleted = () => false, base = [], dependentNames }: Options = {},
): readonly ConflictingField[] {
  const type = row.getDefinition().typeDefinition;
  const objectType = type.resourceName;
  const lists = new ListsOfValues(state.store.getState().lov[objectType]);
  const deletedText = say('pendingSync.DELETED_VALUE');
  /** `ownValues` is undefined if the user has deleted the item. `before` contains the values that both have changed. */
  const compare = (
    ownValues: Values | undefined,
    theirValues: Values,
    before: Values | undefined,
    childName?: string,
    isOtherDeleted = false,
    names: readonly string[] = Object.keys(theirValues),
  ): ConflictingField[] => {
    const itemType = childName === undefined ? type : type.children.get(childName);
    if (!itemType) return [];
    const { attributes } = itemType;
    const owner = { values: row.currentValues, childName };
    const toText = (name: string, values: Values) => {
      const attribute = attributes.get(name);
      if (!attribute || isEmpty(values[name])) return '';
      if (isEncoded(name, attribute.type)) return textOf(decodeBase64(String(values[name])));
      // All-day appointments are on the same day in every time zone.
      const days = readWholeDays(objectType, { ...row.currentValues, ...values });
      const isDay = days.AllDayFlag === true && attribute.type === 'datetime';
      const value = isDay ? days[name] : lists.read({ name }, values[name], owner);
      if (typeof value === 'boolean') return flagTexts(value ? 'labels.YES' : 'labels.NO');
      if (typeof value === 'number') return FormattingService.getInstance().formatCount(value);
      return String(getFormattedItemValue(isDay ? 'date' : attribute.type, value));
    };
    // The user chooses between whole addresses. Single parts would look as if both users' changes could be kept.
    const addressParts = findAddressParts(itemType);
    const toAddress = (values: Values) =>
      addressParts
        .map((name) => toText(name, values))
        .filter(Boolean)
        .join(', ');
    const firstPart = Object.keys(theirValues).find((name) => addressParts.includes(name));
    // Parts without a conflict are the same for both, or only the user has changed them.
    const sharedValues = Object.entries(ownValues ?? {}).filter(([name]) => !dependentNames?.includes(name));
    return names.flatMap((name) => {
      const attribute = attributes.get(name);
      if (!attribute?.label) return [];
      if (firstPart !== undefined && addressParts.includes(name)) {
        if (name !== firstPart) return [];
        const ownValue = ownValues ? toAddress({ ...before, ...ownValues }) : deletedText;
        const otherValue = isOtherDeleted
          ? deletedText
          : toAddress({ ...before, ...Object.fromEntries(sharedValues), ...theirValues });
        return ownValue === otherValue ? [] : [{ label: itemType.labelSingular, ownValue, otherValue }];
      }
      const isUnknownCode = attribute.lov !== undefined && !lists.find({ name }, owner);
      const isCopy = !attribute.updatable && copiedParts.test(name);
      const isRepeated = repeatedParts.test(name) || (phoneParts.test(name) && names.includes(phoneName));
      if (isUnknownCode || isCopy || isRepeated || /Id$/.test(name)) return [];
      // Unchanged parts of joint values, such as the currency of an amount, are sent with the others. They only matter if
      // the other user has changed them.
      const isChangedIn = (values: Values) =>
        name in values && !(before && name in before && toText(name, before) === toText(name, values));
      const isOther = (isOtherDeleted && name in theirValues) || isChangedIn(theirValues);
      const isOwn = !ownValues || isChangedIn(ownValues) || (isOther && name in ownValues);
      if (!isOwn && !(isOther && dependentNames)) return [];
      const ownValue = ownValues ? toText(name, ownValues) : deletedText;
      const otherValue = isOtherDeleted ? deletedText : toText(name, theirValues);
      if (isOwn && isOther && ownValue === otherValue) return [];
      return { label: attribute.label, ...(isOwn && { ownValue }), ...(isOther && { otherValue }) };
    });
  };
  const items = Object.entries(otherValues).flatMap(([childName, values]) => {
    const change = changes[childName];
    const children = isValues(change) && Array.isArray(change.children) ? change.children.filter(isValues) : [];
    return [...mergeItems(values)].flatMap(([_id, theirValues]) => {
      const own = children.find(({ primaryKey }) => util.isSameKey(primaryKey, _id));
      const itemType = type.children.get(childName);
      const itemName = nameItem(own ?? { primaryKey: _id }, childName, itemType, [row.currentValues, ...base]);
      const before = itemsOf(base[0], childName).find((item) => util.isSameKey(item[itemType?.primaryKey ?? ''], _id));
      // Of a new item, only the main values matter, such as the text of a note.
      const isShown = (name: string) => own || before || itemType?.attributes.get(name)?.mandatory;
      const fields = compare(
        own?.type === 'deleted' ? undefined : newValues(own?.changes),
        Object.fromEntries(Object.entries(theirValues).filter(([name]) => isShown(name))),
        before,
        childName,
        isDeleted(_id),
      );
      // New people have only keys, whose texts are unknown.
      if (!own && fields.length === 0 && itemName)
        return { label: itemType?.labelSingular ?? '', otherValue: itemName };
      return fields.map((field) => ({ ...field, label: addItemName(field, itemName) }));
    });
  });
  const dependentItems = (dependentNames ?? []).flatMap((childName) => {
    const change = changes[childName];
    const itemType = type.children.get(childName);
    const children = isValues(change) && Array.isArray(change.children) ? change.children.filter(isValues) : [];
    return children.flatMap((item) => {
      const values = newValues(item.changes);
      const itemName = nameItem(item, childName, itemType, [row.currentValues, ...base]);
      if (item.type === 'created' && itemName) return { label: itemType?.labelSingular ?? '', ownValue: itemName };
      const fields = compare(values, {}, undefined, childName, false, Object.keys(values));
      return fields.map((field) => ({ ...field, label: addItemName(field, itemName) }));
    });
  });
  const names = [...new Set([...Object.keys(otherValues), ...(dependentNames ?? [])])];
  return [...compare(newValues(changes), otherValues, base[0], undefined, false, names), ...items, ...dependentItems];
}
