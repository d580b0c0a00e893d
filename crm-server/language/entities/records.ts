import { childWords, fieldWords, tierWords } from '../phrases/fieldWords.ts';
import { filterWords, orderWords, statusWords, unsupportedWords } from '../phrases/filterWords.ts';
import {
  implyingWords,
  newRecordWords,
  ownerWords,
  peopleWords,
  recordWords,
  specialRecordWords,
} from '../phrases/recordWords.ts';
import { createFinder, findValues, findWords, type WordFinders } from '../phrases/words.ts';
import type { UserTime } from '../spokenTimes.ts';
import type { EntityFinder, EntityMatch } from './entityFinder.ts';

const fields = findValues(fieldWords);
const tiers = findValues(tierWords);
const orders = findValues(orderWords);
const children = findValues(childWords);
const filters = Object.entries(filterWords).map(([entity, words]) => [entity, findValues(words)] as const);
const statuses = Object.entries(statusWords).map(([entity, words]) => [entity, findValues(words)] as const);
const unsupported = findValues(unsupportedWords);
/** In "Thurles Brewing Company" and "contact Una Lead", the last word is part of a name. */
const typeInName = createFinder(/(?<=\p{Lu}\S* )Company\b|(?<=\bcontact \p{Lu}\S* )Lead\b/gu);
const records: WordFinders = [['nothing', typeInName], ...findValues(specialRecordWords, recordWords)];
const implied = findValues(implyingWords);
const impliedInNew = findValues(implyingWords, newRecordWords);
const people = findWords(...peopleWords);
const owners = findWords(...ownerWords);
const nextMeeting = findWords('<when> (do|will|am) i (see(ing)|meet(ing)|visit(ing))');
const attachment = findWords('(attach|upload)');

/** Finds fields, and words that select or sort records. */
export function takeFieldsAndFilters(finder: EntityFinder): void {
  if (finder.isQuestion) {
    finder.takeWords('VK_RecordName', tiers);
    finder.takeWords('VK_Unsupported', unsupported);
  }
  finder.take('VK_AppointmentNextCurrent', nextMeeting, () => 'next');
  finder.takeWords('VK_Order', orders);
  // "Call the owner of Fermoy Oysters" means a person, not the field of the account.
  const isContacting = /^(?:Call|Send)/.test(finder.intent ?? '');
  finder.takeWords('VK_StandardFields', isContacting ? fields.filter(([name]) => name !== 'Owner') : fields);
  for (const [entity, words] of filters) {
    // "My biggest deals" are those of the team.
    if (entity !== 'VK_Mine' || !finder.has('VK_Order')) finder.takeWords(entity, words);
  }
}

/** Finds types of records and their parts. `time` is undefined in questions about the past. */
export function takeTypes(finder: EntityFinder, time?: UserTime): void {
  const { isNew, isChange, isQuestion, query } = finder;
  if (isNew) finder.take('STOPWORDS', people);
  if (isQuestion) finder.take('STOPWORDS', owners);
  // "Remind me the day before the visit to print the drawings" asks for no visit.
  if (!isNew || !/^\s*remind me\b/i.test(query)) finder.takeWords('VK_StandardObjects', records);
  finder.takeWords('VK_StandardChild', children);
  // "Move the close date" isn't about an appointment.
  const isFieldChange = isChange && finder.has('VK_StandardFields');
  if (!isFieldChange && !finder.has('VK_StandardChild'))
    finder.takeWords('VK_StandardObjects', isNew ? impliedInNew : implied, true);
  if (isQuestion) correctTypes(finder, time);
  if (finder.intent === 'Attach File') finder.take('VK_EmailFields', attachment, () => 'Attachment');
  for (const [entity, words] of statuses) finder.takeWords(entity, words);
}

/** Matches questions such as "what's open in Kerry", which are about deals. */
const openQuestion =
  /^\W*(?:(?:and|is there|are there|have (?:i|we)|do (?:i|we) have)(?: got)? )*(?:what|anything|something|how much)\b/i;

function correctTypes(finder: EntityFinder, time?: UserTime): void {
  // "My calls today" and "my calls with Ronan next week" are planned.
  const isPlanned = ({ value }: EntityMatch) => time && Number(Object(value).endDate) > time.momentIn(0);
  if (finder.has('VK_StandardObjects', 'callReports') && finder.matches.some(isPlanned))
    finder.change(({ value, words }) => value === 'callReports' && /^calls?$/i.test(words), { value: 'appointments' });
  // Appointments have a location, and no addresses.
  if (finder.has('VK_StandardObjects', 'appointments'))
    finder.change(({ value }) => value === 'Address', { entity: 'VK_StandardFields', value: 'Location' });
  const open = finder.matches.find(({ entity }) => entity === 'VK_Open');
  if (open && !finder.has('VK_StandardObjects') && openQuestion.test(finder.query))
    finder.matches.push({ ...open, entity: 'VK_StandardObjects', value: 'opportunities' });
}
