import { type model, state, util } from 'vkcore';
import { say as flagTexts } from '../../i18n/formatting.ts';
import { say } from '../../i18n/pendingSync.ts';
import { textOf } from '../../kestrix-composites/kx-vkm/shared/richText.ts';
import { decodeBase64 } from '../../shell/formatting/base64.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { currencyName, findAddressParts, findJointNames, isAmount } from '../../templates/jointValues.ts';
import { isEmpty, isValues, itemsOf, type Values } from '../../templates/record.ts';
import { readWholeDays } from '../../templates/values/activityDates.ts';
import { formatAmount, getFormattedItemValue } from '../../templates/values/formatValue.ts';
import { ListsOfValues } from '../../templates/values/listsOfValues.ts';
import { findItemChanges, isEncoded, nameItem, newValues } from './changeDetails.ts';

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

/** The values of a record, or of an item in its list `childName`, that two users have changed. */
interface Versions {
  readonly childName?: string;
  /** The values before both changes. */
  readonly before?: Values | undefined;
  /** Undefined if the user has deleted the item. */
  readonly own: Values | undefined;
  readonly other: Values;
  readonly isOtherDeleted?: boolean;
}

/** The list of an attribute may depend on another one, such as the reasons for winning and losing a deal. */
const toField = (attribute: model.Attribute) => ({ name: attribute.name, parentLovName: attribute.getParentLov() });

/** Compares the changes of two users to a record. */
class Comparison {
  readonly #type: model.TypeDefinition;
  readonly #lists: ListsOfValues;

  constructor(
    private readonly row: model.Row,
    private readonly dependentNames: readonly string[] | undefined,
    /** Contains the currency of amounts in versions without one. */
    private readonly currency: Values,
  ) {
    this.#type = row.getDefinition().typeDefinition;
    this.#lists = new ListsOfValues(state.store.getState().lov[this.#type.resourceName]);
  }

  /** Returns the fields with these names in which the versions differ. */
  findFields(versions: Versions, names = Object.keys(versions.other)): readonly ConflictingField[] {
    const { childName, other } = versions;
    const type = childName === undefined ? this.#type : this.#type.children.get(childName);
    if (!type) return [];
    // The user chooses between whole addresses. Single parts would look as if both users' changes could be kept.
    const addressParts = Object.keys(other).some((name) => findAddressParts(type).includes(name))
      ? findAddressParts(type)
      : [];
    const address = addressParts.length > 0 ? this.#compareAddresses(versions, type, addressParts) : [];
    const others = names.filter((name) => !addressParts.includes(name));
    return [...address, ...others.flatMap((name) => this.#compareField(name, versions, type, names))];
  }

  #toText(name: string, values: Values, { attributes }: model.ResourceTypeDefinition, childName?: string): string {
    const attribute = attributes.get(name);
    if (!attribute || isEmpty(values[name])) return '';
    if (isEncoded(name, attribute.type)) return textOf(decodeBase64(String(values[name])));
    const owner = { values: { ...this.row.currentValues, ...this.currency, ...values }, childName };
    // All-day appointments are on the same day in every time zone.
    const days = readWholeDays(this.#type.resourceName, owner.values);
    const isDay = days.AllDayFlag === true && attribute.type === 'datetime';
    const value = isDay ? days[name] : this.#lists.read(toField(attribute), values[name], owner);
    if (typeof value === 'boolean') return flagTexts(value ? 'labels.YES' : 'labels.NO');
    if (isAmount(attribute)) return String(formatAmount(value, owner.values[currencyName]));
    if (typeof value === 'number') return FormattingService.getInstance().formatCount(value);
    return String(getFormattedItemValue(isDay ? 'date' : attribute.type, value));
  }

  #compareAddresses(
    { childName, before, own, other, isOtherDeleted }: Versions,
    type: model.ResourceTypeDefinition,
    parts: readonly string[],
  ): readonly ConflictingField[] {
    const toAddress = (values: Values) =>
      parts
        .map((name) => this.#toText(name, values, type, childName))
        .filter(Boolean)
        .join(', ');
    const deletedText = say('pendingSync.DELETED_VALUE');
    // Parts without a conflict are the same for both, or only the user has changed them.
    const shared = Object.entries(own ?? {}).filter(([name]) => !this.dependentNames?.includes(name));
    const ownValue = own ? toAddress({ ...before, ...own }) : deletedText;
    const otherValue = isOtherDeleted ? deletedText : toAddress({ ...before, ...Object.fromEntries(shared), ...other });
    return ownValue === otherValue ? [] : [{ label: type.labelSingular, ownValue, otherValue }];
  }

  #compareField(
    name: string,
    { childName, before, own, other, isOtherDeleted }: Versions,
    type: model.ResourceTypeDefinition,
    names: readonly string[],
  ): ConflictingField | readonly [] {
    const attribute = type.attributes.get(name);
    const hasUnknownText = [own, other].some((values) => {
      const owner = { values: { ...this.row.currentValues, ...values }, childName };
      return attribute?.lov && !isEmpty(values?.[name]) && !this.#lists.find(toField(attribute), owner);
    });
    const isCopy = !attribute?.updatable && copiedParts.test(name);
    const isRepeated = repeatedParts.test(name) || (phoneParts.test(name) && names.includes(phoneName));
    if (!attribute?.label || hasUnknownText || isCopy || isRepeated || /Id$/.test(name)) return [];
    const toText = (values: Values) => this.#toText(name, values, type, childName);
    const isChangedIn = (values: Values) =>
      name in values && !(before && name in before && toText(before) === toText(values));
    const isOther = (isOtherDeleted && name in other) || isChangedIn(other);
    // Unchanged parts of joint values, such as the currency of an amount, are sent with the others. They only matter if
    // the other user has changed them.
    const isOwn = !own || isChangedIn(own) || (isOther && name in own);
    if (!isOwn && !(isOther && this.dependentNames)) return [];
    const deletedText = say('pendingSync.DELETED_VALUE');
    const ownValue = own ? toText(own) : deletedText;
    const otherValue = isOtherDeleted ? deletedText : toText(other);
    if (isOwn && isOther && ownValue === otherValue) return [];
    // The other user has only changed a value that belongs to this one, such as the currency of an amount.
    const isKept = own && before && name in before && findJointNames(type, name).some((each) => each in other);
    const theirs = isOther ? { otherValue } : isKept ? { otherValue: toText({ ...before, ...other }) } : {};
    return { label: attribute.label, ...(isOwn && { ownValue }), ...theirs };
  }
}

const findCurrency = (values: Values): Values =>
  currencyName in values ? { [currencyName]: values[currencyName] } : {};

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
  // The user's prices of items get the other user's currency, unless the user has chosen one.
  const ownCurrency = findCurrency(newValues(changes));
  const comparison = new Comparison(row, dependentNames, findCurrency({ ...base[0], ...otherValues }));
  const { children } = row.getDefinition().typeDefinition;
  const nameOf = (item: Values, childName: string) =>
    nameItem(item, childName, children.get(childName), [row.currentValues, ...base]);
  const items = Object.entries(otherValues).flatMap(([childName, values]) =>
    [...mergeItems(values)].flatMap(([_id, theirValues]) => {
      const type = children.get(childName);
      const own = findItemChanges(changes[childName])?.find(({ primaryKey }) => util.isSameKey(primaryKey, _id));
      const itemName = nameOf(own ?? { primaryKey: _id }, childName);
      const before = itemsOf(base[0], childName).find((item) => util.isSameKey(item[type?.primaryKey ?? ''], _id));
      // Shows only the main values of a new item, such as the text of a note.
      const isShown = (name: string) => own || before || type?.attributes.get(name)?.mandatory;
      const fields = comparison.findFields({
        childName,
        before,
        own: own?.type === 'deleted' ? undefined : { ...ownCurrency, ...newValues(own?.changes) },
        other: Object.fromEntries(Object.entries(theirValues).filter(([name]) => isShown(name))),
        isOtherDeleted: isDeleted(_id),
      });
      // New people have only keys, whose texts are unknown.
      if (!own && fields.length === 0 && itemName) return { label: type?.labelSingular ?? '', otherValue: itemName };
      return fields.map((field) => ({ ...field, label: addItemName(field, itemName) }));
    }),
  );
  const dependentItems = (dependentNames ?? []).flatMap((childName) =>
    (findItemChanges(changes[childName]) ?? []).flatMap((item) => {
      const own = { ...ownCurrency, ...newValues(item.changes) };
      const itemName = nameOf(item, childName);
      if (item.type === 'created' && itemName)
        return { label: children.get(childName)?.labelSingular ?? '', ownValue: itemName };
      const fields = comparison.findFields({ childName, own, other: {} }, Object.keys(own));
      return fields.map((field) => ({ ...field, label: addItemName(field, itemName) }));
    }),
  );
  const names = [...new Set([...Object.keys(otherValues), ...(dependentNames ?? [])])];
  const fields = comparison.findFields({ before: base[0], own: newValues(changes), other: otherValues }, names);
  // Changed prices can be in conflict, and also depend on the currency.
  const isRepeated = ({ label, ownValue }: ConflictingField) =>
    items.some((field) => field.label === label && field.ownValue === ownValue);
  return [...fields, ...items, ...dependentItems.filter((field) => !isRepeated(field))];
}
