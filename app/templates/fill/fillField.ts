import { type Observable, unwrap } from 'kxs/kxobservable';
import { util } from 'vkcore';
import { say } from '../../i18n/cards.ts';
import { findTranslation } from '../../i18n/translate.ts';
import { evaluateExpression, isDrilldownDisabled } from '../../layout/expressions.ts';
import { type ConditionalStyle, findFieldStyle } from '../../layout/fieldStyles.ts';
import type { Changeable, FilledField, LayoutField } from '../../layout/layoutField.ts';
import { isTrueFor } from '../../layout/layoutSource.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { iconMapping } from '../../vocabulary/iconMapping.ts';
import { isEmpty, itemsOf, type Values } from '../record.ts';
import { isDoNotCallEnabled, isDoNotEmailEnabled } from '../values/doNotContact.ts';
import { formatAmount, getFormattedItemValue } from '../values/formatValue.ts';
import { write, writeRateLimited } from '../values/liveValue.ts';
import { showLastContact } from '../values/pendingContacts.ts';
import { addPendingDeals } from '../values/pendingDeals.ts';
import { showNewName } from '../values/pendingNames.ts';
import { iconOf } from '../values/valueIcons.ts';
import type { FieldSource } from './fieldSource.ts';

type FileKind = 'audio' | 'video' | 'document' | 'photo' | 'link' | 'file';

const audio = new Set(['audio', 'mp3', 'wav', 'm4a', 'ogg']);
const video = new Set(['video', 'mp4', 'mov', 'mkv', 'avi', '3gp']);
const documents = new Set([
  'text',
  'pdf',
  'rtf',
  'iwork',
  'msword',
  'ms-word',
  'ms-excel',
  'ms-powerpoint',
  'openxmlformats-officedocument',
]);

/** Splits at dots to find "ms-excel" in "vnd.ms-excel", and also at hyphens to find "pdf" in "x-pdf". */
const partsOf = (subtype: string) => [...subtype.split('.'), ...subtype.split(/[.-]/)];

/** Returns the kind of a file by its content type, such as "image/png". */
function fileKindOf(contentType: unknown): FileKind {
  const [type = '', subtype = ''] = typeof contentType === 'string' ? contentType.toLowerCase().split('/') : [];
  if (audio.has(type) || audio.has(subtype)) return 'audio';
  if (video.has(type) || video.has(subtype)) return 'video';
  if (documents.has(type) || partsOf(subtype).some((part) => documents.has(part))) return 'document';
  return type === 'image' ? 'photo' : 'file';
}

type ClassName = 'labelClass' | 'valueClass' | 'iconClass';

const joinClasses = (styles: readonly ConditionalStyle[], name: ClassName) =>
  styles.flatMap((style) => style[name] ?? []).join(' ');

/** Sets the CSS classes of the styles whose expressions are true for the record. */
function writeClasses(field: FilledField, { objectType, childName, row, values }: FieldSource): void {
  const styles = findFieldStyle(objectType, childName ? `${childName}.${field.name}` : field.name)?.styles;
  if (!styles) return;
  const isTrue = isTrueFor(row, childName ? values : undefined);
  const matchingStyles = styles.filter(
    ({ expression, labelClass, valueClass, iconClass }) =>
      (labelClass || valueClass || iconClass) && isTrue(expression),
  );
  field.labelClasses = write(field.labelClasses, joinClasses(matchingStyles, 'labelClass'));
  field.valueClasses = write(field.valueClasses, joinClasses(matchingStyles, 'valueClass'));
  field.iconClasses = write(field.iconClasses, joinClasses(matchingStyles, 'iconClass'));
}

const msPerDay = 86_400_000;

/** Displayed value and its display type. */
interface DisplayedValue {
  readonly shown: unknown;
  readonly displayType: string;
  /** True if the text is a translation. The icon is then found by the original value. */
  readonly isTranslated?: true;
}

/** Returns the record's value for the field, or the value of another attribute that replaces it. */
function readValue(field: LayoutField, values: Values): { readonly raw: unknown; readonly displayType: string } {
  const { name, alternateFieldName, overriderFieldName, overriderFieldDisplayType, rawDisplayType } = field;
  // New pictures are appended, so the last one is current.
  const source = itemsOf(values, field.props?.childName).at(rawDisplayType === 'avatar' ? -1 : 0) ?? values;
  const overrider = overriderFieldName && source[overriderFieldName];
  if (!isEmpty(overrider)) return { raw: overrider, displayType: overriderFieldDisplayType ?? rawDisplayType };
  const ownValue = source[name];
  const raw = isEmpty(ownValue) && alternateFieldName ? source[alternateFieldName] : ownValue;
  return { raw, displayType: rawDisplayType };
}

/** Whether a date is too far away to be shown relative to now. */
function isMoreThanDayAway({ name }: LayoutField, { objectType, row }: FieldSource): boolean {
  const spans = findFieldStyle(objectType, name)?.styles?.filter(({ expEval, expression }) => expEval && expression);
  if (!row || !spans) return false;
  return spans.some(({ expression }) => {
    const distance = evaluateExpression(expression, row);
    return typeof distance === 'number' && Math.abs(distance) > msPerDay;
  });
}

function showAge(value: unknown): string {
  const days = Number(value || 0);
  return say(days === 1 ? 'labels.DAY_AGO' : 'labels.DAYS_AGO', days);
}

/** Returns the quantity of a product with its price, such as "4 × €2,750". */
function showQuantity(quantity: unknown, { values, row }: FieldSource): string {
  const count = FormattingService.getInstance().formatCount(quantity);
  if (isEmpty(values.UnitPrice)) return say('labels.QUANTITY', count);
  return `${count} × ${formatAmount(values.UnitPrice, values.CurrencyCode ?? row?.get('CurrencyCode'))}`;
}

function displayAsText(field: LayoutField, raw: unknown, type: string, source: FieldSource): DisplayedValue {
  const { values, childName, childLabel, objectType } = source;
  const displayType = type === 'dateRelative' && isMoreThanDayAway(field, source) ? 'date' : type;
  if (field.useAlternateStringValue && raw) {
    const translation = findTranslation(`${childName ?? objectType}.${raw}`);
    if (translation !== undefined) return { shown: translation, displayType, isTranslated: true };
  }
  return { shown: getFormattedItemValue(displayType, raw, { values, childLabel }), displayType };
}

function displayValue(field: LayoutField, raw: unknown, displayType: string, source: FieldSource): DisplayedValue {
  const { values, childName, lovs, objectType, row } = source;
  if (objectType === 'salesOrders' && field.name === 'VersionNumber') {
    return { shown: `${field.label ?? ''} ${raw ?? ''}`.trim(), displayType };
  }
  if (field.isLov) {
    const searchResult = childName ? null : row?.elasticValues;
    return { shown: lovs.read(field, raw, { values, childName, searchResult: searchResult }) ?? raw, displayType };
  }
  if (displayType === 'avatar') {
    const title = values[field.props?.titleFieldName ?? ''];
    return { shown: isEmpty(title) ? values[field.alternateTitleFieldName ?? ''] : title, displayType };
  }
  if (displayType === 'fileType') {
    return { shown: values.DatatypeCode === 'WEB_PAGE' ? 'link' : fileKindOf(raw), displayType };
  }
  if (field.attributeType === 'Percentage') return { shown: getFormattedItemValue('percent', raw), displayType };
  if (displayType === 'ageInDays') return { shown: showAge(raw), displayType };
  if (displayType === 'quantity' && !isEmpty(raw)) return { shown: showQuantity(raw, source), displayType };
  const currencyField = displayType === 'currency' && field.currencyField;
  // Amounts of child items are in the record's currency, unless the items have their own.
  const currency = currencyField && (values[currencyField] || row?.get(currencyField));
  if (currency && !isEmpty(raw)) return { shown: formatAmount(raw, currency), displayType };
  return displayAsText(field, raw, displayType, source);
}

/** Whether a selector shows a typed name that doesn't belong to a record. */
function isTypedName(shown: unknown, { props }: LayoutField, values: Values): boolean {
  const keyName = props?.fieldMapping?.[0]?.sourceKey;
  return keyName !== undefined && !isEmpty(shown) && isEmpty(values[keyName]);
}

const textTypes: ReadonlySet<string> = new Set(['text', 'location', 'multiLineText']);
const linkTypes: Readonly<Record<string, string | undefined>> = { mobileNumber: 'mobile', workPhoneNumber: 'phone' };
const webAddress = /^(https?:\/\/|www\.)[^\s/]+\.\S+$/i;

function displayTypeOf(displayType: string, shown: unknown, field: LayoutField, source: FieldSource): string {
  const { row, values, childName } = source;
  const hasNoLink =
    displayType === 'selector' &&
    (isTypedName(shown, field, values) ||
      isDrilldownDisabled(field.props?.disableDrilldown, row, childName ? values : undefined));
  if (hasNoLink) return 'text';
  if (textTypes.has(displayType) && typeof shown === 'string' && webAddress.test(shown)) return 'url';
  return linkTypes[displayType] ?? displayType;
}

/**
 * Returns the observable of a property that has been filled before. Undefined if it still contains the layout's plain
 * text.
 */
const ifObservable = (value: Changeable<string> | undefined): Observable<string> | undefined =>
  typeof value === 'string' ? undefined : value;

/** Shows initials until the record's picture arrives. */
function writeAvatar(field: LayoutField, raw: unknown, shown: unknown): void {
  const hasChanged = field.avatarId !== raw || field.value?.peek() !== shown;
  field.avatarId = raw;
  if (hasChanged || !field.imgValue) {
    field.type = write(ifObservable(field.type), 'string');
    field.imgValue = write(field.imgValue, '');
  }
  const hasPicture = unwrap(field.type) === 'img';
  field.ariaRole = writeRateLimited(field.ariaRole, hasPicture ? 'img' : 'text');
  field.ariaHidden = writeRateLimited(field.ariaHidden, !hasPicture && isEmpty(shown));
}

function isNotToContact(rawDisplayType: string, shown: unknown, { values, row, childName }: FieldSource): boolean {
  // Search results have "do not contact" flags only for the record itself, not for its child items.
  const searchedRow = childName ? undefined : row;
  const type = linkTypes[rawDisplayType] ?? rawDisplayType;
  if (type === 'phone' || type === 'mobile') return isDoNotCallEnabled(values, shown, searchedRow);
  return type === 'email' && isDoNotEmailEnabled(values, searchedRow);
}

/**
 * Whether the field contains a contact of an account. The field shows a flag for the primary contact, and nothing for
 * all others.
 */
const isRelationOfAccount = ({ name }: LayoutField, { objectType, childName }: FieldSource) =>
  objectType === 'accounts' && childName === 'Relationship' && name === 'SubjectPartyId';

function markMainContact(raw: unknown, { row }: FieldSource) {
  if (!util.isSameKey(row?.get('PrimaryContactPartyId'), raw)) return { shown: '', icon: '' };
  return { shown: say('labels.Primary'), icon: iconMapping.icons.flag };
}

/** Fills a field of a card or page with a record's value. */
export function fillField(field: LayoutField, source: FieldSource): void {
  const { raw: ownValue, displayType: ownType } = readValue(field, source.values);
  const raw =
    field.name === 'LastContactDate'
      ? showLastContact(ownValue, source.values.PartyId)
      : showNewName(addPendingDeals(field.name, ownValue, source.values.PartyId), source.values);
  const displayed = displayValue(field, raw, ownType, source);
  const { displayType } = displayed;
  const { shown, icon } = isRelationOfAccount(field, source)
    ? markMainContact(raw, source)
    : {
        shown: displayed.shown,
        icon: iconOf(field, { raw, shown: displayed.isTranslated ? raw : displayed.shown, displayType }, source),
      };
  if (displayType === 'avatar') writeAvatar(field, raw, shown);
  if (displayType === 'fileType') field.ariaRole = writeRateLimited(field.ariaRole, shown === 'photo' ? 'img' : '');
  field.value = writeRateLimited(field.value, shown);
  field.rawValue = writeRateLimited(field.rawValue, raw);
  field.ariaLabel = writeRateLimited(field.ariaLabel, isEmpty(shown) ? raw : shown);
  field.displayType = write(field.displayType, displayTypeOf(displayType, shown, field, source));
  field.icon = write(ifObservable(field.icon), icon);
  field.dncFlag = write(field.dncFlag, isNotToContact(field.rawDisplayType, shown, source));
  writeClasses(field, source);
}

/**
 * Prepares a field whose related record arrives later: creates its observables, and clears the values of any other
 * record.
 */
export function prepareRelatedField(field: LayoutField, values: Values): void {
  const link = values[field.props?.sourceKey ?? ''];
  const isShown = util.isSameKey(field.link?.peek(), link);
  field.link = write(field.link, link);
  field.value = writeRateLimited(field.value, isShown ? field.value?.peek() : undefined);
  field.rawValue = writeRateLimited(field.rawValue, isShown ? field.rawValue?.peek() : undefined);
}

export function fillKey(key: FilledField, values: Values): void {
  const value = values[key.name];
  key.value = writeRateLimited(key.value, value);
  key.rawValue = writeRateLimited(key.rawValue, value);
  key.ariaLabel = writeRateLimited(key.ariaLabel, value);
}
