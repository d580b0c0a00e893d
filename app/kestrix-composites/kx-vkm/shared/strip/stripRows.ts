import { unwrap } from 'kxs/kxobservable';
import { say } from '../../../../i18n/cards.ts';
import type { KeyOf } from '../../../../i18n/translate.ts';
import type { LayoutField } from '../../../../layout/layoutField.ts';
import { FormattingService, isYes } from '../../../../shell/formatting/formattingService.ts';
import { isEmpty } from '../../../../templates/record.ts';
import { fieldsOf } from '../../../../templates/templateItem.ts';
import { plainTextOf } from '../richText.ts';

const flagTextKeys: ReadonlyMap<string | undefined, KeyOf<typeof say>> = new Map<string | undefined, KeyOf<typeof say>>(
  [
    ['owner', 'labels.Owner'],
    ['primary', 'labels.Primary'],
    ['critical', 'labels.Critical'],
  ],
);

function marksPrimary({ displayType, rawValue }: LayoutField): boolean {
  const type = unwrap(displayType);
  return (type === 'owner' || type === 'primary') && isYes(unwrap(rawValue));
}

/**
 * Moves the row that is flagged as primary or as the owner to the front. If several rows have a flag, moves the last
 * one.
 */
export function putPrimaryFirst<Row extends object>(rows: readonly Row[]): readonly Row[] {
  const primary = rows.findLast((row) => fieldsOf(row).some(marksPrimary));
  return primary ? [primary, ...rows.filter((row) => row !== primary)] : rows;
}

/** Returns a card's values with their labels, for screen readers. The card itself omits most labels. */
export function describeRow(row: object, labelSingular = ''): string {
  const describe = (field: LayoutField) => {
    const { label, rawValue, displayType } = field;
    const text = plainTextOf(field);
    // A picture only repeats the name.
    if (!label || isEmpty(text) || unwrap(displayType) === 'avatar') return '';
    const flagTextKey = flagTextKeys.get(unwrap(displayType));
    if (!flagTextKey) return ` ${label} : ${text},`;
    return isYes(unwrap(rawValue)) ? ` ${say(flagTextKey)} ${labelSingular},` : '';
  };
  return fieldsOf(row).map(describe).join('');
}

/**
 * Returns the month of a row if the list is divided into months. Uses the date itself, since the shown text is
 * translated and can't be parsed.
 */
function monthOf(row: object): string {
  const field = fieldsOf(row).find(({ bucketize }) => bucketize);
  if (field?.rawDisplayType !== 'monthDateYearLong' || isEmpty(unwrap(field.value))) return '';
  return FormattingService.getInstance().formatDateAsMonthYear(unwrap(field.rawValue));
}

/**
 * Returns a text for each row: the month if it differs from that of the row above, otherwise an empty text. Lists should
 * be sorted by date, or their months repeat.
 */
export const bucketTitlesOf = (rows: readonly object[]): readonly string[] =>
  rows.map(monthOf).map((month, index, months) => (month === months[index - 1] ? '' : month));
