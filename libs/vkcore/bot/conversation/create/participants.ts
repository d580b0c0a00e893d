import type { Row } from '../../../model/row.ts';
import { isSameName } from '../../language/phrases.ts';
import { findCustomer } from '../../request/guess.ts';
import type { SpokenValue } from './ignoredValues.ts';
import { createFieldFinder } from './saidValues.ts';

const participants = 'ActivityContact';

/**
 * Adds the second person in "a meeting with Marta Silva and Eoin Gleeson" to a new appointment. Returns the words that the
 * appointment still doesn't contain.
 */
export async function addParticipants(row: Row, omissions: readonly SpokenValue[]): Promise<readonly SpokenValue[]> {
  const type = row.getDefinition().getTypeDefinition();
  const mainContact = row.get(type.getReferences().get('contacts')?.sourceKey ?? '');
  if (!mainContact || !type.children.get(participants)?.getAttribute('ContactId')) return omissions;
  const subjectField = (await createFieldFinder(row, (name) => type.getAttribute(name) !== undefined))('Subject');
  const others: SpokenValue[] = [];
  for (const omission of omissions) {
    // "And invite Eoin" can only mean a person.
    const words = omission.words.replace(/^(?:and )?(?:invite|include|bring) /i, '');
    const isInvited = words !== omission.words;
    const person = /^\p{L}[\p{L}’' -]+$/u.test(words) ? await findCustomer(words) : undefined;
    const name = person?.getPrimaryDisplayAttributeName() ?? '';
    // Only one contact has this first name.
    const isNamed = isInvited || [name, name.split(' ')[0] ?? ''].some((each) => isSameName(each, words));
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
