import { foldText } from 'platform';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { hasWholeWord, hasWordStart, isSameName } from '../language/phrases.ts';

export const onlyRow = (row: Row): CollectionOfRows =>
  Object.assign(new CollectionOfRows(), { rows: [row], querySuccessful: true });

/** Whether an appointment is with a customer. */
export const hasCustomer = (row: Row): boolean => Boolean(row.get('AccountName') || row.get('PrimaryContactName'));

/** Whether a value is the name of a place, as "Co. Cork" is Cork. */
export const isPlaceName = (value: unknown, place: string): boolean =>
  foldText(String(value ?? '')).replace(/^co(?:\.|unty)? /i, '') === foldText(place);

/** Whether a record has an address in this place. "Shannon Valley Meats" isn't in Shannon. */
export const isInPlace = ({ currentValues }: Row, place: string): boolean =>
  Object.values(currentValues).some((value) => isPlaceName(value, place));

export const textOf = (row: Row): string => Object.values(row.currentValues).join(' ');

/** Whether a value of the record is exactly this name. */
const isNamed = ({ currentValues }: Row, name: string): boolean =>
  Object.values(currentValues).some((value) => typeof value === 'string' && isSameName(value, name));

/**
 * Leaves out records that contain a word only as the beginning of a longer one, unless that's true for all of them:
 * "Ennis" doesn't mean Enniscorthy, but "Kerrig" means Kerrigan. "Mallow Creamery" doesn't mean Ballymore Creamery in
 * Mallow.
 */
export function preferWholeWords(rows: readonly Row[], words: readonly string[]): readonly Row[] {
  const named = words.length > 1 ? rows.filter((row) => isNamed(row, words.join(' '))) : [];
  if (named.length > 0) return named;
  const isOnlyBeginning = (row: Row) =>
    words.some((word) => hasWordStart(textOf(row), word) && !hasWholeWord(textOf(row), word));
  const matches = rows.filter((row) => !isOnlyBeginning(row));
  return matches.length > 0 ? matches : rows;
}

/** Matches jobs, which describe people completely. Other unknown words may mean nothing. */
export const jobPattern = /\b(?:managers?|buyers?|directors?|engineers?|supervisors?|head)\b/i;
