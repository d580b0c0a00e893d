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

/** `DEFAULT_HOUR` is the hour for days without a time. Hours before `FIRST_HOUR` mean the afternoon, as in "at 3". */
const DEFAULT_HOUR = 9;
const FIRST_HOUR = 7;

export function adjustForBusinessHours(moment: Date): Date {
  const hours = moment.getHours();
  if (hours >= FIRST_HOUR) return moment;
  const adjusted = new Date(moment);
  adjusted.setHours(hours === 0 ? DEFAULT_HOUR : hours + 12);
  return adjusted;
}

/** Returns the time in sentences such as "meet Ann at 3", in which the service only recognizes the number. */
function readHour(answer: IBotResponse, now = new Date()): Date | undefined {
  const hours = valuesOf(constructBotEntities(answer), BotEntity.NUMBER_ENTITY).flatMap((value) =>
    isObject(value) && value.type === 'Integer' && typeof value.number === 'number' ? [value.number] : [],
  );
  const hour = hours.find((number) => number >= 1 && number <= 12);
  return hour === undefined ? undefined : new Date(now.getFullYear(), now.getMonth(), now.getDate(), hour);
}

/** Sets the dates of a new activity to those in a sentence. */
export function setDates(row: Row, resource: string, answer: IBotResponse): void {
  if (resource === 'tasks') {
    const due = readMoment(constructBotEntities(answer, true));
    if (due) row.put('DueDate', formatDate(due));
  }
  if (resource !== 'appointments') return;
  const moment = readMoment(constructBotEntities(answer, true)) ?? readHour(answer);
  if (!moment) return;
  const start = adjustForBusinessHours(moment);
  row.put('ActivityStartDate', formatInstant(start));
  row.put('ActivityEndDate', formatInstant(new Date(start.getTime() + HOUR)));
}

interface ChosenPeople {
  readonly people: readonly NamedPerson[];
  /** True when the sentence itself refers to the people: by name, or as "him" for the last one. */
  readonly isNamed: boolean;
}

/** Returns the contacts that a sentence refers to. "Send them the quote" means everybody in the note. */
export function chooseContacts(contacts: readonly NamedPerson[], answer: IBotResponse): ChosenPeople {
  const entities = constructBotEntities(answer);
  const pronouns = textsOf(entities, BotEntity.VK_PRONOUNS);
  if (pronouns.includes('PluralPronouns')) return { people: contacts, isNamed: false };
  const nameOf = ({ row }: NamedPerson) => String(row.get('ContactName') ?? '').toLowerCase();
  const namedContacts = matchesOf(entities, BotEntity.PERSON_ENTITY, BotEntity.VK_RECORD_NAME, 'EMAIL').flatMap(
    (match) => {
      const words = match.originalString.trim().toLowerCase();
      return contacts.find((contact) => words !== '' && nameOf(contact).includes(words)) ?? [];
    },
  );
  const isSingular = pronouns.includes('SingularPronouns');
  const people = isSingular
    ? [namedContacts.at(-1) ?? contacts.at(-1)].filter((one) => one !== undefined)
    : namedContacts;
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
    // Later activities of the note only get new contacts, unless the sentence refers to people itself.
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

/** A follow-up begins as a copy. If the note names people, they replace those of the original activity. */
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

/** Fills a new task or appointment with the people and dates in a sentence. */
export function updateAdditionalInfo(row: Row, resource: string, answer: IBotResponse, isFollowUp: boolean): void {
  if (resource !== 'tasks' && resource !== 'appointments') return;
  if (isFollowUp) removeCopiedPeople(row);
  addContacts(row, answer);
  addColleagues(row);
  setDates(row, resource, answer);
}
