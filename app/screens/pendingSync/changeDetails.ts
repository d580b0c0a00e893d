import { type model, type state, util } from 'vkcore';
import { say } from '../../i18n/pendingSync.ts';
import { findTranslation } from '../../i18n/translate.ts';
import { textOf } from '../../kestrix-composites/kx-vkm/shared/richText.ts';
import { decodeBase64 } from '../../shell/formatting/base64.ts';
import { getCalledMethod } from '../../templates/pendingCalls.ts';
import { isValues, itemsOf, type Values } from '../../templates/record.ts';
import { readWholeDays } from '../../templates/values/activityDates.ts';
import { getFormattedItemValue } from '../../templates/values/formatValue.ts';
// Provides the translated names of the layouts' actions.
import '../../i18n/layouts.ts';

export type QueuedWrite = NonNullable<
  NonNullable<ReturnType<typeof state.store.getState>['ptq']['transactions']>['data']
>[number];

type ResourceType = model.ResourceTypeDefinition;

const {
  OFFLINE_TRANSACTION_TYPE_CREATE: create,
  OFFLINE_TRANSACTION_TYPE_DELETE: deletion,
  OFFLINE_TRANSACTION_TYPE_SET_FAVORITE_METHOD: favoriteMark,
  OFFLINE_TRANSACTION_TYPE_UPDATE: update,
} = util.Constants;

/** Maximum number of changes to name. */
const maxNamedChanges = 3;
const maxNameLength = 60;

/** Fields that contain the name of an item, in order of preference. */
const namePatterns = [
  /^(Title|Subject)$/,
  /^(FileName|NoteTxt|CallNotes|Address(Line)?1)$/,
  // Products have no name of their own, only that of their group.
  /(?<!Group)Name$/,
  /^Url$/,
  /Description$/,
  /Name$/,
];

/** Fields that contain the name of a record whose type is unknown, in order of preference. */
const recordNamePatterns = [/^(name|title|subject|label)$/i, /(name|title|subject|label|description)$/i];

/** Fields with the customer of a call, wrap-up or email. */
const customerFields = ['AccountPartyUniqueName', 'LeadName', 'ContactPartyUniqueName', 'AccountName'];

/** Whether values of this attribute are stored in Base64. */
export const isEncoded = (name: string, type: string | undefined): boolean =>
  name === 'NoteTxt' || type === 'attachment';

const trimmedText = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

export const shorten = (text: string) =>
  text.length > maxNameLength ? `${text.slice(0, maxNameLength).trimEnd()}…` : text;

function nameOf(values: Values, type: ResourceType | undefined, patterns: readonly RegExp[] = namePatterns): string {
  for (const pattern of patterns) {
    const [name, value] = Object.entries(values).find(([key, each]) => pattern.test(key) && trimmedText(each)) ?? [];
    if (name === undefined) continue;
    const text = trimmedText(value);
    return shorten(isEncoded(name, type?.attributes.get(name)?.type) ? textOf(decodeBase64(text)) : text);
  }
  return '';
}

/** Returns the new values of queued changes, which have the form `{ change, value }`. */
export const newValues = (changes: unknown): Values =>
  Object.fromEntries(
    Object.entries(isValues(changes) ? changes : {}).flatMap(([name, change]) =>
      isValues(change) && 'value' in change ? [[name, change.value]] : [],
    ),
  );

/** Returns the changed items of a list. Undefined if the queued change is none of a list. */
export const findItemChanges = (change: unknown): readonly Values[] | undefined =>
  isValues(change) && Array.isArray(change.children) ? change.children.filter(isValues) : undefined;

/** Repeats `FormattedAddress`, with markup for its lines. */
const repeatedField = 'FormattedMultilineAddress';

/** Returns the new texts that the details cut off, such as notes, or only name by their field, such as descriptions. */
export function findFreeTexts({ row, modifiedPayload, editableFields }: QueuedWrite): readonly string[] {
  const find = (changes: unknown, type: ResourceType | undefined, minLength: number): readonly string[] =>
    Object.entries(isValues(changes) ? changes : {}).flatMap(([name, change]) => {
      // Scripts may have added values that only forms use.
      const isUnknown = type !== undefined && !(type.attributes.has(name) || type.children.has(name));
      if (!isValues(change) || name === repeatedField || (isUnknown && !editableFields?.[name])) return [];
      if (Array.isArray(change.children)) {
        return change.children.flatMap((item) => find(Object(item).changes, type?.children.get(name), maxNameLength));
      }
      const { type: attributeType, isLov } = type?.attributes.get(name) ?? {};
      const isFile = attributeType === 'attachment' && name !== 'NoteTxt';
      const value = trimmedText(change.value);
      const text = isFile ? '' : isEncoded(name, attributeType) ? textOf(decodeBase64(value)) : value;
      return text.length > minLength && /\s/.test(text) && !isLov ? text : [];
    });
  return find(modifiedPayload, row?.getDefinition().typeDefinition, 0);
}

/** Returns whether a queued update only restores the values from before a discarded change. */
function isUndo(changes: unknown): boolean {
  const list = Object.values(isValues(changes) ? changes : {});
  const restores = (change: unknown): boolean => {
    if (!isValues(change)) return false;
    if (Array.isArray(change.children)) return change.children.every(restores);
    return change.isUndo === true || isUndo(change.changes);
  };
  return list.length > 0 && list.every(restores);
}

/** Whether the write takes back something that the server may have received: an edit, or a new record. */
export const isUndoing = ({ type, modifiedPayload }: QueuedWrite) =>
  type === update ? isUndo(modifiedPayload) : type === deletion && Object(modifiedPayload).isUndo === true;

/**
 * Returns a name for a record whose type the company has removed, such as "Blast chiller" or "assets 17". Empty for new
 * records without a name, since users don't know their local keys.
 */
export function nameWithoutType({ objectType, primaryKey, valuesWithoutType, modifiedPayload }: QueuedWrite): string {
  const values = { ...valuesWithoutType, ...newValues(modifiedPayload) };
  const key = util.Utility.isLocalPrimaryKey(primaryKey) ? '' : `${objectType} ${primaryKey}`;
  return nameOf(values, undefined, recordNamePatterns) || key;
}

/**
 * Returns the name of a changed item. `states` are those of its record: if the item was deleted, only an earlier one
 * contains it.
 */
export function nameItem(
  item: Values,
  childName: string,
  type: ResourceType | undefined,
  states: readonly (Values | null | undefined)[],
): string {
  const isItem = (values: Values) => util.isSameKey(values[type?.primaryKey ?? ''], item.primaryKey);
  const knownItem = states.flatMap((values) => itemsOf(values, childName)).find(isItem);
  return nameOf({ ...knownItem, ...newValues(item.changes) }, type);
}

/** Returns a text such as "Attachment: Price list". */
function describeItem(item: unknown, childName: string, type: ResourceType | undefined, write: QueuedWrite): string {
  const label = type?.labelSingular ?? '';
  if (!isValues(item)) return label;
  const name = nameItem(item, childName, type, [write.row?.currentValues, ...(write.base ?? [])]);
  // The label is missing if the company has removed the item's type.
  const description = name && label ? say('pendingSync.ITEM', label, name) : name || label;
  return item.type === 'deleted' ? say('pendingSync.DELETED', description) : description;
}

/**
 * Whether the change only repeats the previous value. The unchanged parts of a joint value are sent with the others.
 */
export function isUnchanged({ base, modifiedPayload }: QueuedWrite, name: string): boolean {
  const before = base?.[0];
  const change: unknown = Object(modifiedPayload)[name];
  return Boolean(before && name in before && isValues(change) && (before[name] ?? null) === (change.value ?? null));
}

function describeChanges(write: QueuedWrite): readonly string[] {
  const type = write.row?.getDefinition().typeDefinition;
  const changes = isValues(write.modifiedPayload) ? write.modifiedPayload : {};
  return Object.entries(changes).flatMap(([name, change]) => {
    if (!isValues(change)) return [];
    if (Array.isArray(change.children)) {
      return change.children.map((item) => describeItem(item, name, type?.children.get(name), write));
    }
    if (!('change' in change) || isUnchanged(write, name)) return [];
    const attribute = type?.attributes.get(name);
    // Scripts also change values that only the server writes, such as the copied town of a main address.
    if (attribute?.updatable === false) return [];
    // If the company has removed the field, the queued change still has its label.
    return (attribute ? attribute.label : write.editableFields?.[name]) ?? [];
  });
}

function describeMark(payload: unknown): string {
  const isMarked = isValues(payload) && payload.favoriteValue === 'y';
  return say(`pendingSync.${isMarked ? 'STARRED' : 'UNSTARRED'}`);
}

/**
 * Returns the start of an appointment as the user saw it before the change. Many appointments have the same subject.
 */
function findStart({ objectType, row, base }: QueuedWrite): string {
  if (objectType !== 'appointments') return '';
  const values = readWholeDays(objectType, { ...row?.currentValues, ...base?.[0] });
  return String(
    getFormattedItemValue(values.AllDayFlag === true ? 'date' : 'datetime', values.ActivityStartDate) ?? '',
  );
}

/** Returns the title of a call or an email, whose cards have the name of the type as their title. */
export const readSubject = ({ row }: QueuedWrite): string =>
  shorten(trimmedText(row?.getPrimaryDisplayAttributeName()));

/**
 * Describes what distinguishes a pending change from others of the same record, such as "Revenue, Stage". Empty if the
 * record's name is enough.
 */
export function describeDetails(write: QueuedWrite, titleKey: string | undefined): string {
  if (write.type === favoriteMark) return describeMark(write.modifiedPayload);
  const method = getCalledMethod(write);
  if (method) return findTranslation(`actions.${method}`) ?? '';
  const values = write.row?.currentValues ?? {};
  const type = write.row?.getDefinition().typeDefinition;
  const customer = customerFields.map((name) => trimmedText(values[name])).find(Boolean);
  const subject = titleKey ? readSubject(write) : '';
  const fieldNames = [...new Set(write.type === create ? [] : describeChanges(write))].filter(Boolean);
  const namedChanges = fieldNames.slice(0, maxNamedChanges).join(', ');
  const unnamedCount = fieldNames.length - maxNamedChanges;
  const changes = unnamedCount > 0 ? say('pendingSync.AND_MORE', namedChanges, unnamedCount) : namedChanges;
  const showsCustomer = (titleKey || type?.attributes.has('Subject')) && !(customer && subject.includes(customer));
  return [subject, showsCustomer && customer, findStart(write), changes].filter(Boolean).join(' · ');
}
