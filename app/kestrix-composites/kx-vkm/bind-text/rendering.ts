/*
 * Chooses how a field is shown, from its display type, its value and two settings of the element.
 * The checks run from the special cases to the general one: types that need no value, flags with a
 * label setting, empty values, and then the display type. Unknown types end as plain text.
 */
import { unwrap } from 'kxs/kxobservable';
import type { LayoutField } from '../../../layout/layoutField.ts';
import { isEmpty } from '../../../templates/record.ts';
import { LINK_REGEX, NUMBER_REGEX } from '../../../vocabulary/patterns.ts';
import { toWebLink } from '../shared/externalLinks.ts';

export type Rendering =
  | 'nothing'
  | 'plain'
  | 'contact'
  /** Contact details of somebody who doesn't want to be contacted. */
  | 'barred'
  | 'number'
  | 'map'
  | 'web'
  | 'selector'
  | 'rich'
  | 'lines'
  | 'critical'
  | 'label';

/** Whether the text is a phone number. */
export const isNumber = (text: string): boolean => NUMBER_REGEX.test(text);
export const isURL = (text: string): boolean => LINK_REGEX.test(text);

const asLink = (value: unknown): Rendering => (toWebLink(value) ? 'web' : 'plain');

/**
 * The number check comes first, so "0215550142" can be called. A text that looks like a link but
 * has no valid web address becomes plain text, not a search on the map.
 */
function asLocation(text: string): Rendering {
  if (isNumber(text)) return 'number';
  return isURL(text) ? asLink(text) : 'map';
}

/** Display types that are rendered even without a value. */
const renderingsWithoutValue: ReadonlyMap<string | undefined, Rendering> = new Map([
  ['selector', 'selector'],
  ['attachment', 'rich'],
  ['multiLineText', 'lines'],
] as const);

/** Flags whose value is already a text, such as "Owner". */
const flagsWithText: ReadonlySet<string | undefined> = new Set(['external', 'owner', 'primary']);

const isFlag = ({ attributeType }: LayoutField, displayType: string | undefined): boolean =>
  displayType === 'boolean' || (attributeType === 'Checkbox' && !flagsWithText.has(displayType));

export function renderingOf(field: LayoutField, showsText: boolean, labelOnly: boolean | undefined): Rendering {
  const displayType = unwrap(field.displayType);
  const renderingWithoutValue = renderingsWithoutValue.get(displayType);
  if (renderingWithoutValue) return renderingWithoutValue;
  const isCritical = displayType === 'critical';
  // Decided before the value is read, so an empty flag can still show its label. With `labelOnly`
  // undefined, flags are treated like other fields.
  if (labelOnly !== undefined && (isCritical || isFlag(field, displayType))) {
    if (!labelOnly) return 'nothing';
    return isCritical ? 'critical' : 'label';
  }
  const value = unwrap(field.value);
  if (isEmpty(value)) return 'nothing';
  switch (displayType) {
    case 'phone':
    case 'mobile':
    case 'email':
      if (!unwrap(field.dncFlag)) return 'contact';
      // Without the text, only an icon for a forbidden contact would remain, so nothing is shown.
      return showsText ? 'barred' : 'nothing';
    case 'address':
      return 'map';
    case 'location':
      return asLocation(String(value));
    case 'url':
      return asLink(value);
    default:
      return 'plain';
  }
}
