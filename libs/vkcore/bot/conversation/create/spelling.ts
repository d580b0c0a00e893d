import type { Row } from '../../../model/row.ts';
import { findBestMatch } from '../../../util/fuzzyMatch.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import { capitalizeName } from '../../language/phrases.ts';
import { createFieldFinder } from './saidValues.ts';

const newNamePattern = /^change the (?:surname|(?:last |second |first )?name) to (\p{L}[\p{L}’'-]+)[\s.!]*$/iu;

const firstNamePattern =
  /^(?:(?:no|sorry|actually|oh|and|just)[\s,]+)*call (?:him|her) (?!(?:back|again|now|later|today|tonight|tomorrow|first|please|instead|soon|asap|then|quickly|mobile|\p{L}+day)\b)(\p{L}{2,})[\s.!]*$/iu;

/** Returns the name in "call him Shay" about a new contact. */
export const findFirstName = (query: string): string | undefined => firstNamePattern.exec(query.trim())?.[1];

/**
 * Returns the new value of the field with the most similar name after "it's spelled Linehan", or the first name in
 * "call him Shay". Undefined for other changes, or if no name has similar letters.
 */
export async function findOtherSpelling(
  row: Row,
  { query, spokenQuery = query }: IBotResponse,
  hasField: (name: string) => boolean,
): Promise<readonly [field: string, value: string] | undefined> {
  const fieldFor = await createFieldFinder(row, hasField);
  const [firstName, firstNameField] = [findFirstName(query), fieldFor('FirstName')];
  if (firstName && firstNameField && row.isNewRow()) return [firstNameField, capitalizeName(firstName)];
  const [, spoken] = newNamePattern.exec(query.trim()) ?? [];
  if (!spoken || !/\b(?:spelled|spelt)\b/i.test(spokenQuery)) return undefined;
  const spelling = capitalizeName(spoken);
  const names = ['LastName', 'FirstName', 'Contact', 'Account', 'Name', 'Subject'].flatMap((word) => {
    const field = fieldFor(word);
    const text = field && row.get(field);
    if (!field || typeof text !== 'string') return [];
    return (text.match(/\p{Lu}[\p{L}’'-]+/gu) ?? []).map((name) => {
      const [[score] = [0]] = findBestMatch(spelling, [name]);
      return { field, score, value: text.replace(name, () => spelling) };
    });
  });
  const [best] = names.toSorted((one, other) => other.score - one.score);
  return best && best.score > 0 ? [best.field, best.value] : undefined;
}
