import type { Row } from '../../../model/row.ts';
import { isSameKey } from '../../../util/keys.ts';
import type { AddedItem } from '../../contract/userActions.ts';
import { isSameName } from '../../language/phrases.ts';
import { findCustomer, findNamedEmployee } from '../../request/guess.ts';
import type { SpokenValue } from './ignoredValues.ts';
import { createFieldFinder } from './saidValues.ts';

export const participants = 'ActivityContact';
const noAnswer = { query: '', entityMatches: {}, fullEntityMatches: {} };

/**
 * Adds the second person in "a meeting with Marta Silva and Eoin Gleeson" to a new appointment. Returns the words that the
 * appointment still doesn't contain.
 */
export async function addParticipants(row: Row, omissions: readonly SpokenValue[]): Promise<readonly SpokenValue[]> {
  const type = row.getDefinition().getTypeDefinition();
  const mainContact = row.get(type.getReferences().get('contacts')?.sourceKey ?? '');
  if (!mainContact || !type.children.get(participants)?.getAttribute('ContactId')) return omissions;
  const account = row.get(type.getReferences().get('accounts')?.sourceKey ?? '');
  const subjectField = (await createFieldFinder(row, (name) => type.getAttribute(name) !== undefined))('Subject');
  const others: SpokenValue[] = [];
  for (const omission of omissions) {
    // "And invite Eoin" can only mean a person.
    const words = omission.words.replace(/^(?:and )?(?:add|invite|include|bring) /i, '');
    const isInvited = words !== omission.words;
    const isName = /^\p{L}[\p{L}’' -]+$/u.test(words);
    // "Invite Una" means the one who works there, even if there are others.
    const colleague = isName && isInvited && account ? await findNamedEmployee(noAnswer, account, [words]) : undefined;
    const person = colleague ?? (isName ? await findCustomer(words) : undefined);
    const name = person?.getPrimaryDisplayAttributeName() ?? '';
    // Only one contact has this first name.
    const isNamed = isInvited || [name, name.split(' ')[0] ?? ''].some((each) => isSameName(each, words));
    // The user can have named them twice.
    const isKnown = findParticipants(row, 0).some(({ values }) =>
      isSameKey(values.ContactId, person?.getPrimaryKeyValue()),
    );
    if (person && isNamed && isKnown) continue;
    const item =
      person?._getResourceName() === 'contacts' && isNamed
        ? row.getChildRow(participants, row.addNewChildRow(participants))
        : undefined;
    if (!person || !item) {
      others.push(omission);
      continue;
    }
    Object.assign(item, { ContactId: person.getPrimaryKeyValue(), ContactName: name });
    const subject = subjectField && row.get(subjectField);
    // "Meeting with Marta Silva and Eoin Gleeson"
    if (subjectField && typeof subject === 'string' && / with \p{Lu}/u.test(subject))
      row.put(subjectField, `${subject} and ${name}`);
  }
  return others;
}

/** Returns the participants from the position `start` on, as new items for the record's form. */
export const findParticipants = (row: Row, start: number): readonly AddedItem[] =>
  Array.from({ length: row.getChildRowCount(participants) - start }, (_, index) => {
    const { ContactId, ContactName } = row.getChildRow(participants, start + index) ?? {};
    return { collection: participants, values: { ContactId, ContactName } };
  });
