import { unwrap } from 'kxs/kxobservable';
import { say as cardsTexts } from '../../../../i18n/cards.ts';
import { say as formattingTexts } from '../../../../i18n/formatting.ts';
import { either, type KeyOf } from '../../../../i18n/translate.ts';
import type { LayoutField } from '../../../../layout/layoutField.ts';
import { FormattingService, isYes } from '../../../../shell/formatting/formattingService.ts';
import { isEmpty } from '../../../../templates/record.ts';
import { fieldsOf } from '../../../../templates/templateItem.ts';
import { wordsOf } from '../richText.ts';

const say = either(cardsTexts, formattingTexts);

const flagWords: ReadonlyMap<string | undefined, KeyOf<typeof say>> = new Map<string | undefined, KeyOf<typeof say>>([
  ['owner', 'labels.Owner'],
  ['primary', 'labels.Primary'],
  ['critical', 'labels.Critical'],
]);

function marksPrimary({ displayType, rawValue }: LayoutField): boolean {
  const type = unwrap(displayType);
  return (type === 'owner' || type === 'primary') && isYes(unwrap(rawValue));
}

/** The last row that is flagged as primary or as the owner, and then the others in their order. */
export function putPrimaryFirst<Row extends object>(rows: readonly Row[]): readonly Row[] {
  const primary = rows.findLast((row) => fieldsOf(row).some(marksPrimary));
  return primary ? [primary, ...rows.filter((row) => row !== primary)] : rows;
}

/** A card's values with their labels, which the card itself leaves to the eye. */
export function describeRow(row: object, labelSingular = ''): string {
  const describe = (field: LayoutField) => {
    const { label, rawValue, displayType } = field;
    const text = wordsOf(field);
    // A picture only repeats the name.
    if (!label || isEmpty(text) || unwrap(displayType) === 'avatar') return '';
    const word = flagWords.get(unwrap(displayType));
    if (!word) return ` ${label} : ${text},`;
    return isYes(unwrap(rawValue)) ? ` ${say(word)} ${labelSingular},` : '';
  };
  return fieldsOf(row).map(describe).join('');
}

/** From the date itself: what people read of it is in their language, and cannot be read back. */
function monthOf(row: object): string {
  const field = fieldsOf(row).find(({ bucketize }) => bucketize);
  if (field?.rawDisplayType !== 'monthDateYearLong' || isEmpty(unwrap(field.value))) return '';
  return FormattingService.getInstance().formatDateAsMonthYear(unwrap(field.rawValue));
}

/** For each row, the month that begins with it. Empty for the others. */
export const bucketTitlesOf = (rows: readonly object[]): readonly string[] =>
  rows.map(monthOf).map((month, at, months) => (months.indexOf(month) === at ? month : ''));
