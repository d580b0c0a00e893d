import { foldText } from 'platform';
import { orElse } from '../../../log/attempts.ts';
import type { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { formatDate, formatInstant, toInstant } from '../../../util/dates.ts';
import { BotContextManager, refersTo } from '../../context/contextManager.ts';
import type { FullMatch, IBotResponse } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import {
  addMatch,
  constructBotEntities,
  findNewName,
  matchesOf,
  replaceWords,
  valuesOf,
  withoutWords,
} from '../../language/entities.ts';
import { findEntityMapping, getEntityMapping, loadEntityMap } from '../../language/entityMap.ts';
import { BotLovProvider } from '../../language/lovs.ts';
import { toOwnWords } from '../../language/ownWords.ts';
import { getImpliedParams } from '../../language/params.ts';
import { capitalize, capitalizeName, contactVerbs, escapePattern, hasWordStart } from '../../language/phrases.ts';
import { findSpokenAddress } from '../../language/spokenAddresses.ts';
import { search } from '../../request/queries.ts';
import { movingVerbs, newValueStart } from '../../transform/selection.ts';
import { runChangeScripts } from './changeScripts.ts';
import { isInRecord, weekdayPattern } from './ignoredValues.ts';
import { count, countWords, lengthPattern, minutesPattern, numberNames, readCount } from './lengths.ts';
import {
  type FindField,
  fillNewCustomer,
  fillPhoneOfLead,
  findCustomerName,
  findJob,
  findPersonName,
  findTitle,
  nameMeeting,
  sentencePattern,
  surnamePattern,
} from './newNames.ts';
import { readMoment } from './readValue.ts';
import { findRemarks, findRequest, splitParts, withoutRemark, withoutWishes } from './remarks.ts';

const { DATE_ENTITY, TIME_ENTITY, DURATION_ENTITY, NUMBER_ENTITY, FIELD_VALUE_ENTITY } = BotEntity;

const MINUTE = 60 * 1000;
const HOUR = 60 * MINUTE;

/** Matches requests such as "add buy milk to my tasks", and their text. */
const listedTaskPattern =
  /^(?:(?:please|can you|could you) )?(?:add|put|stick|throw) (?!(?:an?|the|another|in|down|it|this|that)\b)(.{3,}?) (?:to|on|onto|in) (?:my|the) (?:tasks?|to-?dos?|list)\b/iu;

const lengthAfterAbout = `about\\s+(?:${count})(?: and a half)?[- ]?(?:min(?:ute)?|h(?:ou)?r)s?\\b`;

/**
 * The "to" in "from 2 to 4pm" or "I want to create a task" doesn't begin the text, and neither does the "about" in "for
 * about two hours".
 */
const freeTextPattern = new RegExp(
  `(?:\\b(?:(?<!\\b(?:visit|trip|wants?|needs?|likes?)\\s|\\blog an? (?:\\p{L}+ )?call\\s|\\bfrom\\s\\d{1,2}(?:[:.]\\d\\d)?\\s(?:[ap]m\\s)?|\\b(?:quarter|five|ten|twenty|minutes)\\s(?=to (?:\\d|${numberNames.join('|')})))to(?!\\s+(?:(?:half|quarter)(?: past| to)? (?:\\d|${numberNames.join('|')})|\\d{1,2}(?:[:.]\\d\\d)?\\s*(?:[ap]\\.?m\\b|o['’]?clock|h\\b|hours?\\b|$|,|\\s(?:on|in|at|about|regarding|re|with|today|tomorrow)\\b)|noon\\b|remember to\\b|(?<=\\b(?:want|like|need|love|wish|going|have) to\\s+)(?:create|add|make|log|schedule|plan|book|set up|enter) (?:an?|one)\\b))|(?!${lengthAfterAbout}|about\\s+[€$£]?\\d)(?<!\\bworth )about|(?<!['’])re|regarding|subject(?: is)?:?|called|named|titled|entitled|saying|that says|(?<=\\bremind me\\b.*)that)|(?<=[\\p{L}\\d]):)\\s+(.{3,})$`,
  'isu',
);

/**
 * Finds the request in "I was talking to Ana, remind me to call her". The words before it don't describe the record.
 */
const requestPattern =
  /(?:^|[,.;:–-]\s+|\b(?:and|so|then|please|you|kindly)\s+)(?:remind me|(?:log|create|add|book|schedule|make|set up|arrange) (?:an?|another|the|it|this|that)|(?<=^)(?:new|task|to-?do|reminder|note))\b/i;

/** Finds the description of a new record, as in "create a task to buy milk". */
function matchFreeText(query: string): { readonly index: number; readonly text: string } | undefined {
  const start = requestPattern.exec(query)?.index ?? 0;
  const match = freeTextPattern.exec(query.slice(start));
  return match ? { index: start + match.index, text: match[1] ?? '' } : undefined;
}

/** Returns the position where the user starts to describe a task in free text. Infinity if there is none. */
export function findFreeText(query: string): number {
  const listedTask = listedTaskPattern.exec(query)?.[1];
  return listedTask ? query.indexOf(listedTask) : (matchFreeText(query)?.index ?? Number.POSITIVE_INFINITY);
}

const weekday = '(?:mon|tues|wednes|thurs|fri|satur|sun)day';
const repetition = '(?:daily|weekly|fortnightly|monthly|quarterly|yearly)';
const repetitionPattern = new RegExp(
  `\\b(?:every|each) (?:(?:other|second|\\d+) )?(?:(?:week)?days?|weeks?|fortnight|weekend|months?|quarter|years?|morning|afternoon|evening|${weekday})\\b|\\b(?:on|and) ${weekday}s\\b|\\bonce an? (?:day|week|month|year)\\b|\\b${repetition}[\\s.!]*$`,
  'i',
);
const seriesPattern = new RegExp(
  `\\b${repetition} (?:\\p{L}+ )?(?:task|to-?do|reminder|meeting|appointment|visit|call|catch-?up)\\b`,
  'iu',
);

/** Whether the user wants a series of records, as in "every Monday" or "a weekly reminder". */
export const isSeries = (query: string): boolean =>
  repetitionPattern.test(query) || seriesPattern.test(query.slice(0, findFreeText(query)));

/** Finds the "site" in "plan a site visit". Words that only say when or how long it is don't describe a visit. */
const descriptionPattern =
  /\b(?:an?|the|my|our)\s+(?:(?:new|quick|short|brief|another)\s+)*((?:(?!\d|(?:weekly|monthly|minute|hour)\b)[\p{L}-]+\s+){1,3})$/iu;

/** Returns the description of an appointment without free text, such as "Site visit" or "Sales meeting". */
function readTopic(answer: IBotResponse): string | undefined {
  const [type] = matchesOf(constructBotEntities(answer, true), BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const [, description] = descriptionPattern.exec(answer.query.slice(0, type?.beginOffset)) ?? [];
  return type && description && capitalize(`${description}${type.originalString}`);
}

/**
 * Finds the place in "lunch with Helen Power at the Imperial Hotel". If the record has no customer, the name is
 * probably that of a new customer.
 */
function findPlace(row: Row, answer: IBotResponse, fieldFor: FindField): string | undefined {
  const textStart = findFreeText(answer.query);
  const names = matchesOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME)
    .filter(
      ({ beginOffset }) =>
        beginOffset < textStart && /\b(?:at|in) (?:the )?$/i.test(answer.query.slice(0, beginOffset)),
    )
    .map(({ originalString }) => originalString.replace(/,.*/s, ''));
  const isPlace = (words: string) => !isInRecord(row, { entity: BotEntity.VK_RECORD_NAME, words, value: words });
  return findCustomerName(row, fieldFor) ? names.find(isPlace) : undefined;
}

/** Returns the spoken times as parts of a text, such as "at 5pm". "In an hour" becomes a time of day. */
function describeTimes(answer: IBotResponse): readonly string[] {
  const entities = constructBotEntities(answer, true);
  const values = valuesOf(entities, TIME_ENTITY);
  // Due dates have no time, so "on Sunday evening" would lose the evening.
  const partsOfDay = matchesOf(entities, DATE_ENTITY).flatMap(
    ({ originalString }) => /\b(?:morning|afternoon|evening|night)\b/i.exec(originalString)?.[0].toLowerCase() ?? [],
  );
  if (values.length === 0) return partsOfDay.map((part) => (part === 'night' ? 'at night' : `in the ${part}`));
  return matchesOf(entities, TIME_ENTITY).map(({ originalString, beginOffset }, index) => {
    const words = originalString.trim();
    const value = values[index];
    if (!/^in\b/i.test(words) || !isObject(value) || typeof value.date !== 'number')
      return words.replace(
        /^(?!(?:at|around|about|by|before|after|until|till|from|between|in)\b|@)/i,
        // In "finish the report by 5", the time can begin after "by".
        `${/\b(?:by|before|after)(?= $)/i.exec(answer.query.slice(0, beginOffset))?.[0] ?? 'at'} `,
      );
    return `at ${new Date(value.date).toTimeString().slice(0, 5)}`;
  });
}

/** Matches words after "a new task" that don't begin its text, as in "a new task for Aoife". */
const detailPattern =
  /^(?:(?:for|with|at|on|in|by|from|due|to|about|called|named|titled|entitled|saying|that|and|please|there|every|each)\b|the (?:day|night|evening|week) (?:before|after)\b)/i;

/**
 * Returns the position of the text in "new task order ice" and "new task, order ice". Infinity if the type isn't
 * followed by a text.
 */
function findTextAfterType(answer: IBotResponse): number {
  const entities = constructBotEntities(answer, true);
  const [type] = matchesOf(entities, BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const [separator = ''] = /^,?\s+/.exec(answer.query.slice(type?.endOffset)) ?? [];
  const start = (type?.endOffset ?? 0) + separator.length;
  const isDate = matchesOf(entities, DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY).some(
    ({ beginOffset }) => beginOffset === start,
  );
  const isText =
    separator && /^\p{Ll}/u.test(answer.query.slice(start)) && !detailPattern.test(answer.query.slice(start));
  return type && isText && !isDate ? start : Number.POSITIVE_INFINITY;
}

/**
 * Returns the subject of a new activity from the user's free text. Removes the date at its end, which is stored in a
 * field. Keeps the time if `keepsTime` is true. If the record has a description, remarks go there.
 */
function readSubject(answer: IBotResponse, keepsTime: boolean, hasDescription: boolean): string | undefined {
  const entities = constructBotEntities(answer, true);
  const textAfterType = keepsTime ? findTextAfterType(answer) : Number.POSITIVE_INFINITY;
  const textStart = Math.min(findFreeText(answer.query), textAfterType);
  const text = listedTaskPattern.exec(answer.query)?.[1] ?? matchFreeText(answer.query)?.text ?? '';
  const wholeText = textStart === textAfterType ? answer.query.slice(textStart) : text;
  const utterance = hasDescription ? withoutRemark(wholeText) : wholeText;
  const isInText = ({ beginOffset }: FullMatch) => beginOffset >= textStart;
  // In "remind me on Monday to send the agenda for Friday", only Monday is stored in a field.
  const storedDay = matchesOf(entities, DATE_ENTITY, DURATION_ENTITY).slice(0, 1);
  const times = matchesOf(entities, TIME_ENTITY);
  const storedMatches = [...storedDay, ...(times.every(isInText) ? times : [])].filter(isInText);
  const datePhrases = [
    ...storedMatches.map(({ originalString }) => escapePattern(originalString.trim().replace(/\.$/, ''))),
    ...(keepsTime ? [] : [`(?:(?:for|lasting) (?:about )?|(?<=,\\s))${lengthPattern.source}`]),
  ].join('|');
  // "Call her after the 10th" would lose its meaning without the date.
  const dateAtEndPattern = new RegExp(
    `(?<!\\b(?:after|before|until|since))(?:(?:^|\\s+)(?:(?:due|on|at|by|for|in|every|each)\\s+)*(?:${datePhrases})\\.?)+$`,
    'i',
  );
  const trimmed = utterance.replace(
    /(?:[\s,.!?]+(?:please|thanks|thank you))?[\s,.!?]+$|[\s,]+(?:please|thanks|thank you)$/i,
    '',
  );
  const dateAtEnd = datePhrases ? (dateAtEndPattern.exec(trimmed)?.[0] ?? '') : '';
  // "Follow up with Gerard tomorrow at ten about the freezer"
  const dateInsidePattern = new RegExp(
    `${datePhrases ? '' : '(?!)'}(?<!\\b(?:after|before|until|since|for|from|the|an?|this|that|my|our|every|each))(?:\\s+(?:(?:on|by|at)\\s+)?(?:${datePhrases})(?![\\p{L}\\p{N}’']))+(?=\\s+(?:about|regarding|re|to|with|and|for|at|in|on|from|that|if|because|so|before|after|when)\\b)`,
    'iu',
  );
  const [day] = storedDay;
  const textWithoutDate = trimmed
    .slice(0, trimmed.length - dateAtEnd.length)
    // "Call Seamus at ten to discuss the oven" keeps its time.
    .replace(dateInsidePattern, (words) => (!keepsTime || (day && words.includes(day.originalString)) ? '' : words))
    .replace(/[\s,]+$/, '');
  // The time can also come before the text, as in "remind me at 5pm to call Gerard".
  const spokenTimes = keepsTime && textWithoutDate ? describeTimes(answer) : [];
  const missingTimes = spokenTimes.filter((time) => !textWithoutDate.includes(time.replace(/^at /i, '')));
  const plainText = textWithoutDate.replace(/^["“']([^"”]+)["”']$/, '$1');
  const subject = [toOwnWords(plainText, answer), ...missingTimes].join(' ').trim();
  return subject ? capitalize(subject) : undefined;
}

/** Matches what a customer wants, as in "he wants the tunnel freezer quote by Friday". */
const wantedThing =
  /\b(?:wants?|needs?|asked for|asking for|looking for|is waiting for|are waiting for|would like|promised (?:him|her|them)) (?!to\b)((?:(?:an?|the|his|her|their|our|some) )?(?:(?!(?:by|before|on|in|and|but|so|to|next|this|for (?:\p{L}+day|tomorrow|next))(?!\p{L}))[\p{L}\d’'-]+ ?){1,7})/iu;

/**
 * Names the "it" in "remind me to send it" after a report: the thing that the customer wants, or the record itself.
 * Otherwise, nobody would know on Thursday what the task means.
 */
function nameReference(subject: string): string {
  const contexts = BotContextManager.getInstance();
  const row = contexts.isCurrent ? contexts.getContextRow() : undefined;
  const reference =
    /(?<=^\p{L}+ )(?:it|that|this|them|those)(?= (?:to|for|with|by|at|on|in|back|over|out|up)\b|$)/iu.exec(subject);
  if (!row || !reference || ['accounts', 'contacts'].includes(row._getResourceName())) return subject;
  const description = Object.values(row.currentValues).filter(
    (value) => typeof value === 'string' && value.includes(' '),
  );
  const wanted = description.map((text) => wantedThing.exec(String(text))?.[1]?.trim()).find(Boolean);
  const name = wanted ?? row.getPrimaryDisplayAttributeName();
  if (wanted) return subject.slice(0, reference.index) + name + subject.slice(reference.index + reference[0].length);
  return name ? `${subject} (${name})` : subject;
}

/**
 * Returns the subject of a new activity in the user's own words, which can also come before the request, as in "check
 * the alarm tomorrow, create a task".
 */
function readOwnText(row: Row, answer: IBotResponse, fieldFor: FindField): string | undefined {
  const isTask = fieldFor('StartDate') === undefined;
  const isReport = row._getResourceName() === 'callReports';
  // In "log a visit, spoke to Siobhán about the doors" and "he agreed to the price", the text isn't a subject.
  const isRetold =
    isReport &&
    /\b(?:he|she|they|spoke|talked|chatted|told|explained|promised|mentioned)\b/i.test(
      answer.query.slice(0, findFreeText(answer.query)),
    );
  const subject = isRetold ? undefined : readSubject(answer, isTask, fieldFor('Description') !== undefined);
  const isContext = subject !== undefined && /^(?:it|this|that|him|her|them)$/i.test(subject);
  const contextRow = isContext ? BotContextManager.getInstance().getContextRow() : undefined;
  // "Call report for Ronan: he'll sign" has no subject, only a description.
  if (subject && !(isReport && sentencePattern.test(subject))) {
    if (!isContext) return isTask ? nameReference(subject) : subject;
    const name = contextRow?.getPrimaryDisplayAttributeName();
    if (name) return name;
  }
  const topic = isTask ? undefined : toOwnWords(readTopic(answer) ?? '', answer) || undefined;
  const [remark] = isReport ? [] : findRemarks(row, answer);
  if (topic || !remark || sentencePattern.test(remark.text)) return topic;
  // In "a meeting with Aoife, bring the drawings", the remark doesn't describe the meeting.
  const typeEnd = findRequest(row, answer)?.endOffset ?? 0;
  const isAfterDetails = /\p{L}/u.test(answer.query.slice(typeEnd, remark.from));
  if (!isTask && isAfterDetails && findCustomerName(row, fieldFor)) return undefined;
  const entities = constructBotEntities(answer, true);
  const values = matchesOf(entities, DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY).map(({ beginOffset }) => beginOffset);
  const end = Math.min(remark.to, ...values.filter((start) => start > remark.from));
  const text = answer.query
    .slice(remark.from, end)
    .replace(/(?:[\s,]+(?:on|at|by|for|in|from|every|each))*[\s,.]*$/i, '');
  const missingTimes = isTask ? describeTimes(answer).filter((time) => !text.includes(time)) : [];
  return text ? capitalize([toOwnWords(text, answer), ...missingTimes].join(' ')) : undefined;
}

/** Spells the names of a new record's customer in a text as in the customer's own record. */
function spellNames(text: string, row: Row, fieldFor: FindField): string {
  const names = ['Contact', 'Account'].map(fieldFor).flatMap((field) => (field && row.get(field)) || []);
  return names.map(String).reduce((spelled, name) => {
    const folded = foldText(spelled);
    if (folded.length !== spelled.length) return spelled;
    const [firstName = ''] = name.split(' ');
    const candidates = [
      [name, name, ''],
      // Speech recognizers leave out apostrophes.
      [name.replace(/['’]/g, ''), name, ''],
      // "Mark the pallets" isn't about Mark.
      [firstName, firstName, `(?<=\\b(?:${contactVerbs.join('|')}|with|for|to|and) )`],
    ] as const;
    for (const [words, spelling, start] of candidates) {
      const pattern = `(?<![\\p{L}\\p{N}])${start}${escapePattern(foldText(words))}(?![\\p{L}\\p{N}])`;
      const from = folded.search(new RegExp(pattern, 'iu'));
      if (from >= 0) return spelled.slice(0, from) + spelling + spelled.slice(from + words.length);
    }
    return spelled;
  }, text);
}

const pronounPattern = new RegExp(
  `\\b(?:(${contactVerbs.join('|')}|with|for|to) (?:him|her)|(${contactVerbs.join('|')}) (them))(?=[\\s.!]*$| (?:about|back|again|at|on|in|by|to|with|for|and|if|when|that|re|regarding|the|an?)\\b)`,
  'i',
);

/** Writes "Call Gerard Hanley" instead of "Call him", which nobody understands in a list of tasks. */
function nameCustomer(text: string, row: Row, fieldFor: FindField): string {
  const [contact, account] = ['Contact', 'Account'].map((name) => row.get(fieldFor(name) ?? ''));
  const lead = BotContextManager.getInstance().getContextRow('leads');
  const company = contact || account || (lead && refersTo(row, lead) && lead.get('CustomerPartyName'));
  return text.replace(pronounPattern, (words, verb: string | undefined, otherVerb: string | undefined) => {
    const name = otherVerb ? company : contact;
    return name ? `${verb ?? otherVerb ?? ''} ${name}` : words;
  });
}

/** Returns the end of a period such as "from 2 to 4pm", which begins at `start`. */
function readEnd(answer: IBotResponse, start: Date): Date | undefined {
  const entities = constructBotEntities(answer, true);
  const [first, second] = matchesOf(entities, TIME_ENTITY);
  const [, value] = valuesOf(entities, TIME_ENTITY);
  const textUntilEnd = first && second ? answer.query.slice(first.endOffset, second.endOffset) : '';
  if (
    !isObject(value) ||
    typeof value.date !== 'number' ||
    !/^\s*(?:to|until|till|[-–]|and(?! (?!at |half |quarter )\p{L}+ (?:\p{L}+ )*at ))/iu.test(textUntilEnd)
  )
    return undefined;
  const time = new Date(value.date);
  const end = new Date(start);
  end.setHours(time.getHours(), time.getMinutes());
  return end > start ? end : undefined;
}

/**
 * Returns the duration of an appointment in milliseconds, as in "for two hours" or "a 90-minute meeting". In "a meeting
 * about the two-hour outage", the duration belongs to the text.
 */
function readLength(utterance: string): number | undefined {
  const found = lengthPattern.exec(utterance);
  const isInText = found && found.index > findFreeText(utterance);
  const isDuration = /(?:\b(?:for|lasting)|,)\s+(?:(?:about|around|roughly|approximately|nearly|almost)\s+)?$/i;
  const match = isInText && !isDuration.test(utterance.slice(0, found.index)) ? null : found;
  const [name = '', unit = ''] = match?.slice(1).map((word) => word.toLowerCase()) ?? [];
  if (!match) return undefined;
  const amount = readCount(name) + (/ and a half\b/i.test(match[0]) ? 0.5 : 0);
  if (unit.startsWith('min')) return (amount * HOUR) / 60;
  const [, minutes = ''] = minutesPattern.exec(utterance.slice(match.index + match[0].length)) ?? [];
  return amount * HOUR + (minutes ? (readCount(minutes.toLowerCase()) * HOUR) / 60 : 0);
}

type HasField = (name: string) => boolean;

/** Finds phone numbers that users add to a new contact without saying what they are. */
export const phoneNumberPattern = /(?<![\p{L}\d€$£.,-])(?:\+\d|0)(?:[\s()/-]{0,2}\d){6,}/u;

/** Returns a function that finds the record's field for a word of the assistant service, such as "DueDate". */
export async function createFieldFinder(row: Row, hasField: HasField): Promise<FindField> {
  const words = findEntityMapping(BotEntity.VK_STANDARD_FIELDS, row._getResourceName(), await loadEntityMap())?.values;
  return (word) => [words?.[word]?.key].find((name) => name !== undefined && hasField(name));
}

/** Finds the name in "create an account for Lahinch Seafood". */
const findNameAfterFor = (answer: IBotResponse): string | undefined =>
  matchesOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME).find(({ beginOffset }) =>
    /\bfor $/i.test(answer.query.slice(0, beginOffset)),
  )?.originalString;

/**
 * Fills in the name, phone number, email address and amount from an utterance such as "create a deal called Cold room
 * worth 80k".
 */
async function fillMainValues(row: Row, spokenAnswer: IBotResponse, hasField: HasField): Promise<void> {
  // "Make a lead out of Listowel Smokehouse"
  const filler = /\bout of(?= \p{Lu})/u.exec(spokenAnswer.query);
  const answer = filler ? withoutWords(spokenAnswer, filler.index, filler.index + filler[0].length) : spokenAnswer;
  const fieldFor = await createFieldFinder(row, hasField);
  const [firstNameField, lastNameField, nameField] = ['FirstName', 'LastName', 'Name'].map(fieldFor);
  const customers = Object.values(row.currentValues).filter((value) => typeof value === 'string');
  const newName = findNewName(answer)
    ?.originalString.split(/,\s*/)
    .filter((part, index) =>
      index === 0 ? !customers.includes(part) : !customers.some((customer) => hasWordStart(customer, part)),
    );
  // In "Mary Moran, buyer" and "Carbery Cheese, Drinagh", only the first part is the name. "Byrne, Moran & Sons" has
  // two.
  const isFirm = newName?.slice(1).some((part) => /&|\band\b|^(?:ltd|inc|llc|gmbh)\b/i.test(part));
  const ownName = (isFirm && !lastNameField ? newName : newName?.slice(0, 1))?.join(', ').trim();
  const isForCustomer = !lastNameField && fieldFor('Account') !== undefined;
  if (isForCustomer) fillNewCustomer(row, answer, fieldFor);
  const name = isForCustomer
    ? findTitle(row, answer, fieldFor)
    : ownName || (lastNameField ? findPersonName(row, answer) : findNameAfterFor(answer));
  if (name && lastNameField) {
    const [, firstName, lastName = capitalizeName(name)] = surnamePattern.exec(capitalizeName(name)) ?? [];
    if (firstName && firstNameField) row.put(firstNameField, firstName);
    row.put(lastNameField, lastName);
  } else if (name && nameField) row.put(nameField, isForCustomer ? name : capitalizeName(name));
  const isOfficeNumber = /\b(?:office|work|landline)\b/i.test(answer.query);
  const phoneField = (isOfficeNumber ? undefined : fieldFor('MobileNumber')) ?? fieldFor('PhoneNumber');
  const emailField = fieldFor('EmailAddress');
  const phoneNumber = findSpokenAddress('CALL', answer.query) ?? phoneNumberPattern.exec(answer.query)?.[0];
  const email = findSpokenAddress('EMAIL', answer.query);
  if (phoneNumber && phoneField) row.put(phoneField, phoneNumber);
  else if (phoneNumber && isForCustomer) await fillPhoneOfLead(row, phoneNumber);
  if (email && emailField) row.put(emailField, email);
  const jobField = fieldFor('JobTitle');
  const job = jobField && findJob(answer);
  if (job) row.put(jobField, capitalize(job));
  const [amount] = getEntityMapping(NUMBER_ENTITY, row._getResourceName(), await loadEntityMap())?.params ?? [];
  const numbers = readNumbers(answer).flatMap(({ number, isPercentage }) => (isPercentage ? [] : [number]));
  // In "20 compressors for 80k", the larger number is the amount.
  if (amount && hasField(amount.attribute) && numbers.length > 0) row.put(amount.attribute, Math.max(...numbers));
}

/** Returns the amounts and percentages in an utterance. Phone numbers are neither. */
function readNumbers(answer: IBotResponse) {
  const phoneNumber = phoneNumberPattern.exec(answer.query);
  const { query, ...otherAnswer } = phoneNumber
    ? withoutWords(answer, phoneNumber.index, phoneNumber.index + phoneNumber[0].length)
    : answer;
  const entities = constructBotEntities({ query, ...otherAnswer }, true);
  const matches = matchesOf(entities, NUMBER_ENTITY);
  return valuesOf(entities, NUMBER_ENTITY).map((value, index) => ({
    number: isObject(value) ? Number(value.number) : 0,
    isPercentage: /^\s*(?:%|per ?cent\b)/i.test(query.slice(matches[index]?.endOffset)),
  }));
}

/** Ignores the day in "tell Marta that Eoin is away until Monday", which isn't that of the task. */
function withoutOtherDays(answer: IBotResponse): IBotResponse {
  const days = matchesOf(constructBotEntities(answer, true), DATE_ENTITY, DURATION_ENTITY);
  const textStart = findFreeText(answer.query);
  return days
    .filter(({ beginOffset }) => beginOffset > textStart)
    .filter(({ beginOffset }) => /\b(?:until|till|since)\s+$/i.test(answer.query.slice(0, beginOffset)))
    .reduce((rest, { beginOffset, endOffset }) => withoutWords(rest, beginOffset, endOffset), answer);
}

const dayOrTime =
  /\b(?:(?:mon|tues|wednes|thurs|fri|satur|sun)day|january|february|april|june|july|august|september|october|november|december|the (?:first|second|third)|fourth|fifth|sixth|seventh|eighth|ninth|tenth|eleventh|twelfth|(?:thir|four|fif|six|seven|eigh|nine)teenth|twentieth|thirtieth|\d{1,2}(?:st|nd|rd|th)|noon|midday|o['’]?clock|fortnight)\b/i;

/**
 * Whether a request contains a day or time that the service hasn't understood. The rest could then result in a day that
 * nobody has said.
 */
function hasUnclearMoment(answer: IBotResponse): boolean {
  const entities = constructBotEntities(answer, true);
  const known = matchesOf(entities, DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const { query } = known.reduce(
    (rest, { beginOffset, endOffset }) => withoutWords(rest, beginOffset, endOffset),
    withoutWords(answer, Math.min(answer.query.length, findFreeText(answer.query)), answer.query.length),
  );
  // Names of places and companies can contain such words, too.
  return dayOrTime.test(splitParts(query).length > 0 ? query.slice(0, splitParts(query)[0]?.to) : query);
}

/** Returns the length of the first period in milliseconds, such as "next month". 0 if there is none. */
function measurePeriod(answer: IBotResponse): number {
  const [period] = valuesOf(constructBotEntities(answer, true), DURATION_ENTITY);
  const { startDate, endDate } = isObject(period) ? period : {};
  return typeof startDate === 'number' && typeof endDate === 'number' ? endDate - startDate : 0;
}

/**
 * Returns the last day of "closing in March", because deals close by then. Undefined if the period isn't as long as a
 * month.
 */
function findEndOfMonth(answer: IBotResponse): Date | undefined {
  const [period] = valuesOf(constructBotEntities(answer, true), DURATION_ENTITY);
  const isMonth =
    measurePeriod(answer) > 27 * 24 * HOUR && !/\b(?:start|beginning|early|first|mid|middle)\b/i.test(answer.query);
  return isMonth && isObject(period) ? new Date(Number(period.endDate) - 1) : undefined;
}

/** Matches periods with a first and a last day, as in "from 12 to 14 January". */
const rangePattern = /\b(?:to|until|till|through)\b|\d(?:st|nd|rd|th)?\s*[-–]\s*\d/i;
const isLongPeriod = (answer: IBotResponse) => measurePeriod(answer) > 4 * 24 * HOUR;

/** Returns the end of work on the last day of a period such as "from 12 to 14 January". */
function findLastDay(answer: IBotResponse): Date | undefined {
  const entities = constructBotEntities(answer, true);
  const [period] = valuesOf(entities, DURATION_ENTITY);
  const [match] = matchesOf(entities, DURATION_ENTITY);
  const isRange = match && rangePattern.test(match.originalString) && measurePeriod(answer) > 24 * HOUR;
  const end = isRange && isObject(period) ? new Date(Number(period.endDate) - 1) : undefined;
  end?.setHours(17, 0, 0, 0);
  return end;
}

/** Usual hours of meals, for "lunch with Helen on Thursday". */
const mealHours: Readonly<Record<string, number>> = { breakfast: 8, lunch: 13, dinner: 19 };

/** Minimum length of a reported meeting whose end the user hasn't said. */
const MINUTES_OF_REPORT = 15;

const startOfDay = (moment: Date) => new Date(moment).setHours(0, 0, 0, 0);

/**
 * Fills in the day, the time and the duration. Leaves them empty if the user has said something else about them, too.
 */
function fillDates(row: Row, wholeAnswer: IBotResponse, fieldFor: FindField): void {
  const answer = withoutOtherDays(wholeAnswer);
  if (hasUnclearMoment(answer)) return;
  const [start, end] = ['StartDate', 'EndDate'].map(fieldFor);
  const dueField = fieldFor('DueDate');
  const due = dueField ?? fieldFor('CloseDate');
  const length = readLength(answer.query);
  const previousStart = start ? toInstant(row.get(start)) : Number.NaN;
  const isReport = row._getResourceName() === 'callReports';
  // Without a time, reports keep that of the call that has just ended.
  const moment =
    readMoment(answer, isReport && previousStart ? new Date(previousStart) : undefined) ??
    (length && previousStart ? new Date(previousStart) : undefined);
  if (!moment) return;
  if (isReport && moment.getTime() > Date.now()) {
    // "Log a call, he wants the quote by Friday" reports a call that has already taken place.
    if (formatDate(moment) !== formatDate(new Date())) return;
    // "This morning" can only be over. A time stays as the user has said it.
    const hasClock = matchesOf(constructBotEntities(answer, true), TIME_ENTITY).length > 0;
    if (!hasClock) moment.setTime(Math.floor(Date.now() / MINUTE) * MINUTE);
  }
  const hasDay = matchesOf(constructBotEntities(answer, true), DATE_ENTITY, DURATION_ENTITY).length > 0;
  // In the evening, "remind me at nine" means tomorrow.
  if (!hasDay && !isReport && moment.getTime() < Date.now()) moment.setDate(moment.getDate() + 1);
  const hasTime = matchesOf(constructBotEntities(answer, true), TIME_ENTITY).length > 0;
  const isPartOfDay = /\b(?:morning|afternoon|evening|lunch)\b/i.test(answer.query);
  const isToday = formatDate(moment) === formatDate(new Date()) && moment.getTime() < Date.now();
  if (hasDay && !hasTime && !isPartOfDay && start && isToday) {
    // Without a time, "today" means the next hour, or the last one in a report.
    moment.setHours(new Date().getHours() + (isReport ? -1 : 1), isReport ? new Date().getMinutes() : 0);
  }
  const [meal = ''] = /\b(?:breakfast|lunch|dinner)\b/i.exec(findRequest(row, answer)?.originalString ?? '') ?? [];
  const mealHour = mealHours[meal.toLowerCase()];
  if (hasDay && !hasTime && start && mealHour) moment.setHours(mealHour, 0);
  const isOver = formatDate(moment) < formatDate(new Date());
  // In "follow up on yesterday's visit with a task", the day isn't that of the task.
  if (fieldFor('DueDate') && isOver) return;
  if (due) row.put(due, formatDate((dueField ? undefined : findEndOfMonth(answer)) ?? moment));
  if (!start || !end) return;
  const lastDay = findLastDay(answer);
  if (lastDay) {
    // "From 12 to 14 January"
    row.put(start, formatInstant(moment));
    row.put(end, formatInstant(lastDay));
    return;
  }
  // "Next month" isn't a day for a meeting.
  if (!hasTime && isLongPeriod(answer)) return;
  const usualLength = toInstant(row.get(end)) - previousStart;
  const duration = length ?? (usualLength > 0 ? usualLength : HOUR);
  const spokenEnd = readEnd(answer, moment);
  const endMoment = spokenEnd ?? new Date(moment.getTime() + duration);
  const now = new Date(Math.floor(Date.now() / MINUTE) * MINUTE);
  if (isReport && !spokenEnd && moment <= now && endMoment > now) {
    // A reported meeting has already ended, and lasted for a while. A time stays as the user has said it.
    endMoment.setTime(now.getTime());
    const isShort = length !== undefined || now.getTime() - moment.getTime() < MINUTES_OF_REPORT * MINUTE;
    if (isShort && !hasTime) moment.setTime(Math.max(startOfDay(now), now.getTime() - duration));
  }
  row.put(start, formatInstant(moment));
  row.put(end, formatInstant(endMoment));
}

/**
 * Fills in the priority in "a task to prepare the forecast, high priority". The service doesn't analyze the text of a
 * task. Returns the analysis without the priority.
 */
export async function fillPriority(row: Row, answer: IBotResponse, fieldFor: FindField): Promise<IBotResponse> {
  const field = fieldFor('Priority');
  const parts = splitParts(answer.query).slice(1);
  if (!field || parts.length === 0) return answer;
  const list = await BotLovProvider.getInstance().getLov(row._getResourceName(), field);
  const names = matchesOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME);
  for (const { from, to } of parts) {
    const words = answer.query
      .slice(from, to)
      .replace(/^(?:and |it['’]s |with |priority )*| prio(?:rity)?(?=[\s.!]*$)|[\s.!]+$/gi, '');
    // The service knows other words for a value, such as "urgent" for a high priority.
    const spokenMeaning = names.find(({ originalString }) => originalString === words)?.value;
    const meaning = String(spokenMeaning ?? (/^(?:urgent|asap|important)$/i.test(words) ? 'High' : words));
    const entry = list.find(({ Meaning }) => String(Meaning).toLowerCase() === meaning.toLowerCase());
    if (!entry) continue;
    row.put(field, entry.LookupCode);
    return withoutWords(answer, from, to);
  }
  return answer;
}

/** Returns the only appointment with this name that is still to come. */
export const findAppointment = (words: string): Promise<Row | undefined> =>
  orElse('Failed to find an appointment: ', undefined, async () => {
    const params = await getImpliedParams('appointments', []);
    const { rows } = await search({ resource: 'appointments', words, params, limit: 2 });
    return rows.length === 1 ? rows[0] : undefined;
  });

/** Returns the main date of a record as an instant. NaN if it has none. */
async function findMoment(row: Row): Promise<number> {
  const type = row.getDefinition().getTypeDefinition();
  const field = await findMainDate(row, (name) => type.getAttribute(name) !== undefined);
  return field ? toInstant(row.get(field)) : Number.NaN;
}

/**
 * Handles "remind me the day before" and "remind me that morning" while the conversation is about an appointment or
 * deal: fills in the day, and uses the record's name as the subject if the user says nothing else. Returns the analysis
 * without the day.
 */
async function fillDayBefore(row: Row, answer: IBotResponse, fieldFor: FindField): Promise<IBotResponse> {
  const [dueField, subjectField] = ['DueDate', 'Subject'].map(fieldFor);
  const named =
    /\b(?:on )?the (?:day|night|evening) before (?:the|my|our) ([^,?]{3,50}?)(?=[\s.!]*$|,? to \p{L})/iu.exec(
      answer.query,
    );
  const appointment = named && dueField ? await findAppointment(named[1] ?? '') : undefined;
  const match = appointment
    ? named
    : /\b(?:on )?(?:the (?:day|night|evening) before(?: (?:it|that))?|(?:that|the same) (?:day|morning|afternoon|evening))(?=[\s.!]*$|,? (?:to|about|that)\b)/i.exec(
        answer.query,
      );
  // The service may know the day of "that day" from an earlier question.
  const hasDay = matchesOf(constructBotEntities(answer, true), DATE_ENTITY, DURATION_ENTITY).length > 0;
  const isSameDay = match !== null && !/\bbefore\b/i.test(match[0]);
  if (!match || !dueField || !subjectField || (isSameDay && hasDay)) return answer;
  // "Who am I meeting there" doesn't change the appointment of the conversation.
  const contexts = appointment ? [appointment] : BotContextManager.getInstance().getContextRows();
  const moments = await Promise.all(contexts.map(findMoment));
  const index = moments.findIndex((moment) => !Number.isNaN(moment));
  const context = contexts[index];
  if (!context) return answer;
  const day = new Date(moments[index] ?? Number.NaN);
  if (!isSameDay) day.setDate(day.getDate() - 1);
  row.put(dueField, formatDate(day));
  const hasText =
    /\p{L}/u.test(answer.query.slice(match.index + match[0].length)) || findFreeText(answer.query) < match.index;
  if (!hasText) row.put(subjectField, context.getPrimaryDisplayAttributeName());
  return withoutWords(answer, match.index, match.index + match[0].length);
}

/**
 * Handles "remind me half an hour before" while the conversation is about an appointment: fills in its day, and
 * replaces the words by the time of the reminder, which tasks keep in their subject.
 */
async function fillHourBefore(
  row: Row,
  answer: IBotResponse,
  fieldFor: FindField,
  context = BotContextManager.getInstance().getContextRow(),
): Promise<IBotResponse> {
  const [dueField, subjectField] = ['DueDate', 'Subject'].map(fieldFor);
  // "Remind me an hour before the reference visit to print the drawings"
  const visit =
    /(?<=\b(?:half an|an?|one|two|three|\d+) (?:hours?|min(?:ute)?s?) before )(?:the|my|our) ([^,?]{3,50}?) (?=to \p{L})/iu.exec(
      answer.query,
    );
  const namedVisit = visit && (await findAppointment(visit[1] ?? ''));
  if (namedVisit) {
    const rest = replaceWords(answer, visit.index, visit.index + visit[0].length, '');
    return fillHourBefore(row, rest, fieldFor, namedVisit);
  }
  // "Remind me about the reference visit an hour before"
  const named =
    /\b(?:about|of) (?:the|my) ([^,?]{3,50}?),? ((?:half an|an?|one|two|three|\d+) (?:hours?|min(?:ute)?s?)) before(?:hand)?[\s.!]*$/i.exec(
      answer.query,
    );
  const appointment = named && (await findAppointment(named[1] ?? ''));
  if (named && appointment) {
    const rest = replaceWords(answer, named.index, answer.query.length, `${named[2] ?? ''} before`);
    return fillHourBefore(row, rest, fieldFor, appointment);
  }
  const match =
    /\b((?:half an|an?|one|two|three|\d+) (?:hours?|min(?:ute)?s?)) before(?:hand)?(?: (?:it|that))?(?=[\s.!]*$|,? (?:to|about|that)\b)/i.exec(
      answer.query,
    );
  const start = toInstant(context?.get('ActivityStartDate'));
  const length = match && readLength(`for ${match[1] ?? ''}`);
  if (!match || !length || !dueField || !subjectField || !context || !(start > Date.now())) return answer;
  const timeOf = (moment: Date) => moment.toTimeString().slice(0, 5);
  const moment = new Date(start - length);
  row.put(dueField, formatDate(moment));
  const hasText = /\p{L}/u.test(answer.query.slice(match.index + match[0].length));
  if (!hasText) {
    row.put(subjectField, `${context.getPrimaryDisplayAttributeName()} at ${timeOf(new Date(start))}`);
    return withoutWords(answer, match.index, match.index + match[0].length);
  }
  const time = timeOf(moment);
  const replaced = replaceWords(answer, match.index, match.index + match[0].length, `at ${time}`);
  const value = { originalString: time, entityName: TIME_ENTITY, date: moment.getTime(), hasTime: true };
  return addMatch(replaced, TIME_ENTITY, time, match.index + 'at '.length, value);
}

/** Ignores the condition in "a visit tomorrow unless she cancels", which isn't a canceled one. */
function withoutCondition(answer: IBotResponse): IBotResponse {
  const { index } = /\bunless\s/i.exec(answer.query) ?? {};
  return index ? withoutWords(answer, index, answer.query.length) : answer;
}

/**
 * Fills a new record with values from an utterance such as "create a task to call Kerrigan tomorrow". Returns the rest
 * of the analysis, which the record may not contain yet.
 */
export async function fillFromUtterance(
  row: Row,
  wholeAnswer: IBotResponse,
  hasField: HasField,
): Promise<IBotResponse> {
  const fieldFor = await createFieldFinder(row, hasField);
  const spokenAnswer = await fillPriority(row, wholeAnswer, fieldFor);
  const answer = await fillHourBefore(row, await fillDayBefore(row, spokenAnswer, fieldFor), fieldFor);
  const type = row.getDefinition().getTypeDefinition();
  const nameFieldFor = await createFieldFinder(row, (name) => type.getAttribute(name) !== undefined);
  const [subjectField, start] = ['Subject', 'StartDate'].map(fieldFor);
  if (!subjectField) await fillMainValues(row, answer, hasField);
  const isReport = row._getResourceName() === 'callReports';
  const facts = withoutCondition(isReport ? withoutWishes(row, answer) : answer);
  for (const value of valuesOf(constructBotEntities(facts, true), FIELD_VALUE_ENTITY)) {
    const { attribute, code }: Readonly<Record<string, unknown>> = isObject(value) ? value : {};
    if (typeof attribute !== 'string' || !hasField(attribute)) continue;
    const before = row.copy();
    row.put(attribute, code);
    // A value that a script refuses isn't set. The user is told that it isn't included.
    await orElse(`Failed to set ${attribute}: `, undefined, () => runChangeScripts(row, before, attribute));
  }
  const chanceField = fieldFor('WinProbability');
  const chance = readNumbers(answer).find(({ isPercentage }) => isPercentage);
  // Must be set after the stage, because the stage's script sets the usual chance.
  if (chanceField && chance && !/\b(?:discount|margin|deposit|off)\b/i.test(answer.query)) {
    row.put(chanceField, chance.number);
  }
  fillDates(row, facts, fieldFor);
  const ownText = readOwnText(row, answer, fieldFor);
  const subject = ownText ? capitalize(ownText) : start && nameMeeting(row, answer, fieldFor);
  if (subjectField && subject && !row.get(subjectField)) {
    // Words that were stored elsewhere have left spaces.
    const text = subject.replace(/\s*,\s{2,}(?=,)/g, '').replace(/\s{2,}/g, ' ');
    row.put(subjectField, nameCustomer(spellNames(text, row, nameFieldFor), row, nameFieldFor));
  }
  const placeField = fieldFor('Location');
  const canHavePlace = placeField && row.getDefinition().getTypeDefinition().getAttribute(placeField)?.updatable;
  const place = canHavePlace && findPlace(row, answer, fieldFor);
  // "Met Helen at the trade show" doesn't name a place.
  if (place && (!isReport || /^\p{Lu}/u.test(place))) row.put(placeField, place);
  const descriptionField = fieldFor('Description');
  const remarks = findRemarks(row, withoutCondition(answer)).map(({ text }) => capitalize(toOwnWords(text, answer)));
  if (descriptionField && remarks.length > 0 && !row.get(descriptionField)) {
    row.put(descriptionField, spellNames(remarks.join('. '), row, nameFieldFor));
  }
  return answer;
}

/** Returns the field that "make it Friday" changes. */
export async function findMainDate(row: Row, hasField: HasField): Promise<string | undefined> {
  const fieldFor = await createFieldFinder(row, hasField);
  return fieldFor('StartDate') ?? fieldFor('DueDate') ?? fieldFor('CloseDate');
}

const shift = `(?<![\\d.,-]|half )${countWords} (min(?:ute)?|h(?:ou)?r|day|week|month)s?\\b(?: and a half)?(?! ago\\b)`;
const shiftPattern = new RegExp(shift, 'i');
const direction = '(?:back|out|off|later|forward|(?<!-|catch |follow )up|earlier|sooner)\\b';
/** Finds the direction next to the verb or the amount. The "up" in "something came up" isn't one. */
const directionPattern = new RegExp(
  `(?<=\\b(?:make|${movingVerbs}) (?:(?:it|this|that) )?)${direction}|\\b${direction}(?=,? (?:by )?${shift})|(?<=${shift}(?: or \\w+)? )${direction}`,
  'i',
);
/** Words that show that a date is moved, wherever they are. */
const movePattern =
  /\b(?:by|back|out|off|later|earlier|sooner|push|postpone|delay)\b|\b(?:move|shift) (?:it|this|that)(?= (?:an?|one|two|three|four|five|\d+) \p{L})/iu;

/**
 * Moves a date as in "push it back an hour", "move it out by a week" or "make it two days earlier". Undefined if the
 * utterance contains no such shift.
 */
function shiftDate(date: Date, wholeUtterance: string): Date | undefined {
  // "Push it another week"
  const utterance = wholeUtterance.replace(/\banother(?= \p{L}+\b)/iu, 'a');
  const match = shiftPattern.exec(utterance);
  const [move] = directionPattern.exec(utterance) ?? movePattern.exec(utterance) ?? [];
  if (!match || !move || /\b(?:to|until|in) $/i.test(utterance.slice(0, match.index))) return undefined;
  const [name = '', unit = ''] = match.slice(1).map((word) => word.toLowerCase());
  const count = readCount(name) + (/ and a half\b/i.test(match[0]) ? 0.5 : 0);
  const amount = /^(?:forward|up|earlier|sooner)$/i.test(move) ? -count : count;
  const shifted = new Date(date);
  // Days, weeks and months keep the time, even if the clocks change in between.
  if (unit === 'month') {
    shifted.setMonth(date.getMonth() + Math.trunc(amount));
    // A month after January 31 is the end of February.
    if (shifted.getDate() !== date.getDate()) shifted.setDate(0);
  } else if (unit === 'week' || unit === 'day')
    shifted.setDate(date.getDate() + Math.trunc(amount * (unit === 'week' ? 7 : 1)));
  else shifted.setTime(date.getTime() + (amount * HOUR) / (unit.startsWith('min') ? 60 : 1));
  return shifted;
}

/** Whether the utterance moves a date by some time, as in "an hour later". */
export const movesDate = (utterance: string): boolean => shiftDate(new Date(), utterance) !== undefined;

const timeAtEndPattern = new RegExp(
  ` (at|by|before|after|around|until|till) (?:(?:half|quarter) (?:(?:past|to) )?)?(?:\\d{1,2}(?::\\d\\d)?|noon|${numberNames.slice(0, 12).join('|')})(?: ?[ap]\\.?m\\.?| o['’]?clock)?$`,
  'i',
);

/** Replaces the time at the end of a task's subject, where new tasks keep it. "Before 10" becomes "before 11". */
function replaceTime(subject: string, time: string): string {
  const [earlier = '', preposition = 'at'] = timeAtEndPattern.exec(subject) ?? [];
  const newTime = time.replace(/^at /i, `${preposition} `);
  return `${subject.slice(0, subject.length - earlier.length)} ${newTime}`.trim();
}

/**
 * Keeps only the new values of a change. Removes the words that say which record to change, such as "move Monday's
 * visit" in "move Monday's visit to 3pm", and values that the user rejects, as in "not tomorrow, Friday".
 */
export function withoutTarget(answer: IBotResponse): IBotResponse {
  const change =
    newValueStart.exec(answer.query) ??
    /\b(?:it|this|that)\s/i.exec(answer.query) ??
    /\s(?:back|forward|out|by)\s/i.exec(answer.query);
  const newValues = change ? withoutWords(answer, 0, change.index) : answer;
  const values = matchesOf(
    constructBotEntities(newValues, true),
    DATE_ENTITY,
    DURATION_ENTITY,
    BotEntity.VK_RECORD_NAME,
  );
  const rejected = values.find(({ beginOffset }) => /\bnot (?:on |for )?$/i.test(answer.query.slice(0, beginOffset)));
  return rejected ? withoutWords(newValues, rejected.beginOffset, rejected.endOffset) : newValues;
}

const followingDayPattern = new RegExp(
  `\\b(?:(?:the )?following (day|week|${weekday})|the (day|week|${weekday}) after(?: that| it)?|the next (day))(?=[\\s.!]*$|,? at\\b)`,
  'i',
);

/** Returns the day in "move it to the Monday after". It follows the record's own date, unlike "next Monday". */
function findFollowingDay(previous: Date, utterance: string): Date | undefined {
  const name = followingDayPattern.exec(utterance)?.slice(1).find(Boolean)?.toLowerCase();
  if (!name) return undefined;
  const dayNumber = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'].indexOf(name.slice(0, 3));
  const distance = dayNumber < 0 ? { day: 1, week: 7 }[name] : (dayNumber - previous.getDay() + 7) % 7 || 7;
  const following = new Date(previous);
  following.setDate(previous.getDate() + (distance ?? 0));
  return following;
}

/** Returns the previous weekday in a new week, as in "push it to next week". Undefined if the period isn't a week. */
function findSameWeekday(firstDay: Date, answer: IBotResponse, previous: Date): Date | undefined {
  if (measurePeriod(answer) > 8 * 24 * HOUR) return undefined;
  const day = new Date(firstDay);
  day.setDate(firstDay.getDate() + ((previous.getDay() - firstDay.getDay() + 7) % 7));
  return day;
}

const TWO_WEEKS = 14 * 24 * HOUR;

/**
 * Moves a new day such as "Wednesday" to the week of the previous date. For example, if the date was Tuesday of next
 * week, "no, Wednesday" means the day after that. If the previous date is far away, the nearest Wednesday counts: after
 * a Friday, "Monday" is the one that follows.
 */
function keepWeek(moment: Date, answer: IBotResponse, previous: Date | undefined, isDeal: boolean): Date {
  const [day] = matchesOf(constructBotEntities(answer, true), DATE_ENTITY);
  const isWeekday = day && weekdayPattern.test(day.originalString.trim());
  const isFar = previous !== undefined && previous.getTime() > Date.now() + TWO_WEEKS;
  // Deals often close much earlier than planned.
  if (!isWeekday || !previous || (isFar && isDeal)) return moment;
  if (isFar) {
    const distance = (moment.getDay() - previous.getDay() + 7) % 7;
    const nearest = new Date(previous);
    nearest.setDate(previous.getDate() + (distance > 3 ? distance - 7 : distance));
    nearest.setHours(moment.getHours(), moment.getMinutes());
    return nearest;
  }
  const sinceMonday = (date: Date) => (date.getDay() + 6) % 7;
  const inSameWeek = new Date(previous);
  inSameWeek.setDate(previous.getDate() + sinceMonday(moment) - sinceMonday(previous));
  inSameWeek.setHours(moment.getHours(), moment.getMinutes());
  const isOtherDay = formatDate(inSameWeek) !== formatDate(previous);
  return isOtherDay && inSameWeek > moment ? inSameWeek : moment;
}

/** Whether an utterance says how long an appointment should be, as in "make the reference visit three hours". */
export const changesLengthTo = (utterance: string): boolean =>
  /\bmake (?:.*\blong|(?!it\b|this\b|that\b).*\b(?:min(?:ute)?|h(?:ou)?r)s?(?: and a half)?)[\s.!]*$/i.test(utterance);

/**
 * Returns the new dates in a change such as "make it Friday" or "move Monday's visit to 3pm". Days, times and durations
 * that the user doesn't mention stay the same. Empty if the utterance changes no dates.
 */
export async function readNewDates(
  row: Row,
  answer: IBotResponse,
  hasField: HasField,
): Promise<Readonly<Record<string, string>>> {
  const newValue = withoutTarget(answer);
  const fieldFor = await createFieldFinder(row, hasField);
  const [start, end] = ['StartDate', 'EndDate'].map(fieldFor);
  const firstDate = await findMainDate(row, hasField);
  if (!firstDate) return {};
  const previous = toInstant(row.get(firstDate));
  const previousMoment = Number.isNaN(previous) ? undefined : new Date(previous);
  const shifted = previousMoment && shiftDate(previousMoment, answer.query);
  const newMoment = readMoment(newValue, previousMoment);
  const following = previousMoment && findFollowingDay(previousMoment, newValue.query);
  if (following && newMoment && matchesOf(constructBotEntities(newValue, true), TIME_ENTITY).length > 0)
    following.setHours(newMoment.getHours(), newMoment.getMinutes());
  const isOtherWeek = start !== undefined && matchesOf(constructBotEntities(newValue, true), DATE_ENTITY).length === 0;
  const sameWeekday =
    isOtherWeek && newMoment && previousMoment && measurePeriod(newValue) > 6 * 24 * HOUR
      ? findSameWeekday(newMoment, newValue, previousMoment)
      : undefined;
  const isDeal = row._getResourceName() === 'opportunities';
  const moment =
    shifted ?? following ?? sameWeekday ?? (newMoment && keepWeek(newMoment, newValue, previousMoment, isDeal));
  const isLength = changesLengthTo(answer.query);
  const changesLength = isLength || /\bmake (?:it|this|that)\b/i.test(answer.query);
  const length = end && previousMoment && changesLength && readLength(answer.query);
  const [extension] = /\b(?:longer|shorter)\b/i.exec(answer.query) ?? [];
  const extraLength = readLength(answer.query);
  if (end && extension && extraLength) {
    const newEnd = toInstant(row.get(end)) + (extension.toLowerCase() === 'longer' ? extraLength : -extraLength);
    return newEnd > previous ? { [end]: formatInstant(new Date(newEnd)) } : {};
  }
  if ((!moment || isLength) && length) return { [end]: formatInstant(new Date(previousMoment.getTime() + length)) };
  if (!moment) return {};
  // A reported visit is over, so "actually, it was Tuesday" means the last one.
  const isLastWeekday =
    row._getResourceName() === 'callReports' && /\b(?:mon|tues|wednes|thurs|fri|satur|sun)day\b/i.test(answer.query);
  while (isLastWeekday && moment.getTime() > Date.now()) moment.setDate(moment.getDate() - 7);
  if (!start) {
    const isSameDay = previousMoment && formatDate(moment) === formatDate(previousMoment);
    // A day can't be moved by an hour.
    if (shifted && isSameDay) return {};
    const days = matchesOf(constructBotEntities(newValue, true), DATE_ENTITY, DURATION_ENTITY);
    const subject = fieldFor('Subject');
    const hasTimeInSubject = subject !== undefined && timeAtEndPattern.test(String(row.get(subject) ?? ''));
    const subjectField = row.isNewRow() || hasTimeInSubject ? subject : undefined;
    const [time] = describeTimes(newValue);
    const endOfMonth = firstDate === fieldFor('CloseDate') && !shifted ? findEndOfMonth(newValue) : undefined;
    const hasNewTime = subjectField !== undefined && time !== undefined;
    return {
      ...((shifted || days.length > 0 || hasNewTime) && { [firstDate]: formatDate(endOfMonth ?? moment) }),
      ...(hasNewTime && { [subjectField]: replaceTime(String(row.get(subjectField) ?? ''), time) }),
    };
  }
  const duration = end ? toInstant(row.get(end)) - previous : Number.NaN;
  const newEnd = readEnd(newValue, moment) ?? (duration > 0 ? new Date(moment.getTime() + duration) : undefined);
  return { [start]: formatInstant(moment), ...(end && newEnd && { [end]: formatInstant(newEnd) }) };
}
