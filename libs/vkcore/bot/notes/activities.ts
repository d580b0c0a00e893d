import { UserSettingsProvider } from '../../definition/user/userSettingsProvider.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { formatDate, formatInstant } from '../../util/dates.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { readMoment } from '../conversation/create/readValue.ts';
import { constructBotEntities, matchesOf, textsOf, valuesOf } from '../language/entities.ts';
import { type NamedPerson, NotePeople } from './people.ts';

const HOUR = 60 * 60 * 1000;

/** A working day in hours: "at 3" is in the afternoon, and a day without a time begins in the morning. */
const MORNING = 9;
const FIRST = 7;

export function adjustForBusinessHours(moment: Date): Date {
  const hours = moment.getHours();
  if (hours >= FIRST) return moment;
  const adjusted = new Date(moment);
  adjusted.setHours(hours === 0 ? MORNING : hours + 12);
  return adjusted;
}

/** "Meet Ann at 3" where the service found no more than the number. */
function readHour(answer: IBotResponse, now = new Date()): Date | undefined {
  const hours = valuesOf(constructBotEntities(answer), BotEntity.NUMBER_ENTITY).flatMap((value) =>
    isObject(value) && value.type === 'Integer' && typeof value.number === 'number' ? [value.number] : [],
  );
  const hour = hours.find((number) => number >= 1 && number <= 12);
  return hour === undefined ? undefined : new Date(now.getFullYear(), now.getMonth(), now.getDate(), hour);
}

/** When a sentence wants something to happen, as the new activity keeps it. */
export function setDates(row: Row, resource: string, answer: IBotResponse): void {
  if (resource === 'tasks') {
    const due = readMoment(answer);
    if (due) row.put('DueDate', formatDate(due));
  }
  if (resource !== 'appointments') return;
  const named = readMoment(answer) ?? readHour(answer);
  if (!named) return;
  const start = adjustForBusinessHours(named);
  row.put('ActivityStartDate', formatInstant(start));
  row.put('ActivityEndDate', formatInstant(new Date(start.getTime() + HOUR)));
}

interface Chosen {
  readonly people: readonly NamedPerson[];
  /** Whether the sentence itself says who: by a name, or by "him" for the last one. */
  readonly isNamed: boolean;
}

/** "Send them the quote" means all whom the note names. */
export function chooseContacts(contacts: readonly NamedPerson[], answer: IBotResponse): Chosen {
  const entities = constructBotEntities(answer);
  const pronouns = textsOf(entities, BotEntity.VK_PRONOUNS);
  if (pronouns.includes('PluralPronouns')) return { people: contacts, isNamed: false };
  const nameOf = ({ row }: NamedPerson) => String(row.get('ContactName') ?? '').toLowerCase();
  const named = matchesOf(entities, BotEntity.PERSON_ENTITY, BotEntity.VK_RECORD_NAME, 'EMAIL').flatMap((match) => {
    const words = match.originalString.trim().toLowerCase();
    return contacts.find((contact) => words !== '' && nameOf(contact).includes(words)) ?? [];
  });
  const isSingular = pronouns.includes('SingularPronouns');
  const people = isSingular ? [named.at(-1) ?? contacts.at(-1)].filter((one) => one !== undefined) : named;
  return { people: people.length > 0 ? people : contacts, isNamed: isSingular || people.length > 0 };
}

function addPerson(row: Row, child: string, values: Readonly<Record<string, unknown>>): void {
  row.insertChildRow(child, Object.assign(row.createNewChildRow(child), values));
}

function addContacts(row: Row, answer: IBotResponse): void {
  const note = NotePeople.getInstance();
  const { people, isNamed } = chooseContacts(note.contacts, answer);
  const contacts = new Map(people.map((person) => [person.row.getPrimaryKeyValue(), person.row]));
  for (const [ContactId, contact] of contacts) {
    // A later activity of the note has only those who are new, unless it names them.
    if (!isNamed && note.attached.has(ContactId)) continue;
    addPerson(row, 'ActivityContact', { ContactId, ContactName: contact.get('ContactName') });
  }
  if (note.attached.size === 0) note.attached = new Set(contacts.keys());
}

function addColleagues(row: Row): void {
  const { colleagues } = NotePeople.getInstance();
  for (const [AssigneeId, colleague] of new Map(colleagues.map((one) => [one.row.getPrimaryKeyValue(), one.row]))) {
    addPerson(row, 'ActivityAssignee', { AssigneeId, AssigneeName: colleague.get('PartyName') });
  }
}

/** A follow-up begins as a copy. Whom the note names comes in the place of who was there before. */
function removeCopiedPeople(row: Row): void {
  const { contacts, colleagues } = NotePeople.getInstance();
  if (contacts.length + colleagues.length === 0) return;
  row.put('ActivityContact', undefined);
  const user = UserSettingsProvider.getInstance().getLocalUserSettings()?.PartyId;
  const count = row.getChildRowCount('ActivityAssignee');
  for (let index = count - 1; count > 1 && index >= 0; index--) {
    if (String(row.getChildRow('ActivityAssignee', index)?.AssigneeId) !== String(user)) {
      row.removeChildRow('ActivityAssignee', index);
    }
  }
}

/** Fills a new task or appointment with whom and when a sentence says. */
export function updateAdditionalInfo(row: Row, resource: string, answer: IBotResponse, isFollowUp: boolean): void {
  if (resource !== 'tasks' && resource !== 'appointments') return;
  if (isFollowUp) removeCopiedPeople(row);
  addContacts(row, answer);
  addColleagues(row);
  setDates(row, resource, answer);
}
