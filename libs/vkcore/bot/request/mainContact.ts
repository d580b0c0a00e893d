import type { Row } from '../../model/row.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { isMainContact } from '../language/pronouns.ts';
import { ACCOUNTS } from './chooseRecord.ts';
import { isCompany } from './owner.ts';
import { searchName } from './queries.ts';
import { getContactName, getTopic, getTopicCompany } from './references.ts';

const onlyOf = (rows: readonly Row[]): Row | undefined => (rows.length === 1 ? rows[0] : undefined);

/**
 * Replaces "the main contact" by the name of that person: in the company that the user names, or else of the record
 * that the conversation is about.
 */
export async function nameMainContact(request: BotQueryRequest): Promise<void> {
  const { recordName, parentRecordName, parentTypes, otherParents, mentionedNames } = request;
  if (![recordName, parentRecordName, ...mentionedNames.map(({ value }) => value)].some(isMainContact)) return;
  const company = parentTypes.includes(ACCOUNTS)
    ? parentRecordName
    : [...otherParents, ...mentionedNames].find(isCompany)?.value;
  const shown = request.parent ?? (company ? undefined : await getTopic(undefined));
  const words = company ?? (await getTopicCompany());
  const companies = words ? (await searchName({ resource: ACCOUNTS, words: String(words) })).rows : [];
  const name = (await getContactName(shown)) ?? (await getContactName(onlyOf(companies)));
  // Asks which company it is first.
  if (!name && companies.length > 1 && isMainContact(recordName)) return;
  const replace = <Value>(value: Value) => (isMainContact(value) ? name : value);
  request.recordName = replace(recordName);
  request.parentRecordName = replace(parentRecordName);
  request.mentionedNames = mentionedNames.flatMap((match) => {
    const value = replace(match.value);
    return value === undefined ? [] : [{ ...match, value }];
  });
  // Without a name, the assistant asks for a contact.
  if (!name && mentionedNames.length === 0) request.pronoun = 'the contact';
}
