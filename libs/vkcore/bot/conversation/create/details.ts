import type { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { findBestMatch } from '../../../util/fuzzyMatch.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { constructBotEntities, matchesOf, valuesOf, withoutWords } from '../../language/entities.ts';
import { getEntityMapping, loadEntityMap } from '../../language/entityMap.ts';
import { describesSomething } from '../../language/ignoredWords.ts';
import { isMobileNumber } from '../../language/mobileNumbers.ts';
import { capitalize, capitalizeName, capitalizeWords, hasWordStart } from '../../language/phrases.ts';
import { applyRecord } from '../../request/applyContext.ts';
import { findCustomer, findNamedEmployee } from '../../request/guess.ts';
import { search } from '../../request/queries.ts';
import { textOf } from '../../request/rows.ts';
import type { CreateField } from './createFields.ts';
import { findUnexplainedWords, type SpokenValue } from './ignoredValues.ts';
import { count, lengthPattern, numberNames, readCount, tens } from './lengths.ts';
import {
  type FindField,
  fillPhoneOfLead,
  findCustomerName,
  findJob,
  sentencePattern,
  surnamePattern,
} from './newNames.ts';
import { findAddedRemark } from './remarks.ts';
import { findByMeaning, toNewAmount } from './requestedChanges.ts';
import { createFieldFinder, fillPriority, phoneNumberPattern, readNewDates } from './saidValues.ts';
import {
  correctionStart,
  correctText,
  isCorrection,
  replaceRejected,
  withoutCorrectionWords,
} from './textCorrections.ts';

const { DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, NUMBER_ENTITY } = BotEntity;

type HasField = (name: string) => boolean;

const emailPattern = /[\p{L}\d._+-]+@[\p{L}\d-]+(?:\.[\p{L}\d-]+)+/u;
const websitePattern = /(?<![\p{L}\d@.])(?:https?:\/\/|www\.)[^\s,;]*[\p{L}\d/]/iu;
const employeesPattern = /(?<![\d.,])(\d+) (?:employees|staff|people|workers)\b/i;
/** Includes the words before the number in "direct line 061 555 0199". */
const labeledPhoneNumber = new RegExp(
  `(?:(?<!\\p{L})(?:direct|office|work|mobile|mob|tel|telephone|landline|phone|number|line|is)(?:['’]s)?[.:]?\\s+)*(${phoneNumberPattern.source})`,
  'iu',
);
const percentagePattern = new RegExp(
  `(?<![\\p{L}\\d.,])(${count}) ?(?:%|per ?cent\\b)(?! (?:more|less|off|discount|deposit|margin))(?: chance| probability)?`,
  'iu',
);

const nameWord = "(?!(?:and|at|in|from|on|for|with|is|the|his|her|their|he|she|but)\\b)\\p{L}[\\p{L}’'-]*";
const name = `(${nameWord}(?: ${nameWord}){0,3})`;
/** Matches "his name is Pádraig Moloney" and "she's called Nora". */
const namePattern = new RegExp(
  `(?<![\\p{L}])(?:(?:his|her|their|the|full) )*(?:(?<!\\b(?:sur|last |first |company ))name(?: is|['’]s|:)|(?:s?he|they)(?:['’]s| is|['’]re| are) (?:called|named)) ${name}`,
  'iu',
);
/** Matches the person in "Nora Cadogan is the contact". */
const contactPattern = new RegExp(
  `^[\\s,]*(?:(?:and|no|oh)[\\s,]+)*${name} is (?:the|my|our|their) (?:main )?contact\\b`,
  'iu',
);
/** Matches the job in "he's the plant manager" and "she runs quality". */
const jobPattern =
  /\b(?:s?he|they)(?:['’]s| is|['’]re| are) (?:(?:now|actually|also) )?(?:the|their|our) (\p{L}+(?: (?!(?:and|at|in|there|but|who|with)\b)\p{L}+){0,3})/iu;

/** Puts the name of a person into a new contact, or into a lead whose contact isn't in the CRM yet. */
function putPerson(row: Row, spokenName: string, fieldFor: FindField): boolean {
  const person = spokenName.trim().split(/\s+/).map(capitalizeName).join(' ');
  const [firstNameField, lastNameField, contactField] = ['FirstName', 'LastName', 'Contact'].map(fieldFor);
  if (lastNameField) {
    const [, firstName, lastName = person] = surnamePattern.exec(person) ?? [];
    if (firstNameField && firstName) row.put(firstNameField, firstName);
    row.put(lastNameField, lastName);
    return true;
  }
  const reference = row.getDefinition().getTypeDefinition().getReferences().get('contacts')?.sourceKey;
  if (row._getResourceName() !== 'leads' || !contactField || (reference && row.get(reference))) return false;
  row.put(contactField, person);
  return true;
}

/** Puts the name in "the name is Birr Dairy" into a new company or deal. */
function putName(row: Row, spokenName: string, fieldFor: FindField): boolean {
  const field = fieldFor('Subject') ? undefined : fieldFor('Name');
  if (field)
    row.put(field, row._getResourceName() === 'accounts' ? capitalizeWords(spokenName) : capitalize(spokenName));
  return field !== undefined;
}

async function putPhoneNumber(row: Row, number: string, words: string, fieldFor: FindField): Promise<boolean> {
  const isOffice = /\b(?:office|work|landline|direct)\b/i.test(words);
  const isMobile = /\b(?:mobile|cell)\b/i.test(words) || (!isOffice && (await isMobileNumber(number)));
  const field =
    (isMobile ? fieldFor('MobileNumber') : undefined) ?? fieldFor('PhoneNumber') ?? fieldFor('MobileNumber');
  if (field) row.put(field, number);
  else if (row._getResourceName() === 'leads') await fillPhoneOfLead(row, number);
  else return false;
  return true;
}

const digitWords = ['oh', ...numberNames.slice(0, 9)];
const digit = `(?:\\d|zero|${digitWords.join('|')})`;
/** Matches the end of a phone number in "it ends in one four five". */
const lastDigitsPattern = new RegExp(
  `\\b(?:(?:it|that|the number) )?(?:ends|finishes) (?:in|with|on) (${digit}(?:[\\s,-]*${digit})*)(?![\\p{L}\\d])`,
  'iu',
);

/** Replaces the last digits of the record's phone number. Returns false if it has none. */
function putLastDigits(row: Row, words: string, fieldFor: FindField): boolean {
  const digits = words
    .toLowerCase()
    .replace(/zero/g, '0')
    .replace(/\p{L}+/gu, (word) => String(digitWords.indexOf(word)))
    .replace(/\D/g, '');
  const field = ['MobileNumber', 'PhoneNumber'].map(fieldFor).find((each) => each && row.get(each));
  const number = String((field && row.get(field)) ?? '');
  if (!field || number.replace(/\D/g, '').length <= digits.length) return false;
  let index = digits.length;
  row.put(
    field,
    [...number].reduceRight((end, sign) => (/\d/.test(sign) && index > 0 ? digits[--index] : sign) + end, ''),
  );
  return true;
}

/**
 * Fills in the details of an unsaved record that can only belong to one field: addresses, numbers, percentages,
 * amounts, names after "his name is", jobs and lengths. Returns the analysis without them.
 */
export async function takeDetails(row: Row, spoken: IBotResponse, hasField: HasField): Promise<IBotResponse> {
  const fieldFor = await createFieldFinder(row, hasField);
  let rest = spoken;
  /** Removes the words of a pattern if `put` stores them. */
  const take = async (pattern: RegExp, put: (found: string) => boolean | Promise<boolean>): Promise<void> => {
    const match = pattern.exec(rest.query);
    const found = match?.[1] ?? match?.[0];
    if (match && found && (await put(found))) rest = withoutWords(rest, match.index, match.index + match[0].length);
  };
  const putInto = (word: string) => (value: unknown) => {
    const field = fieldFor(word);
    if (field) row.put(field, value);
    return field !== undefined;
  };
  const reference = row.getDefinition().getTypeDefinition().getReferences().get('contacts')?.sourceKey;
  // The email address of a lead's contact belongs to the contact, if there is one.
  const isOfContact = row._getResourceName() === 'leads' && reference !== undefined && Boolean(row.get(reference));
  if (!isOfContact) await take(emailPattern, putInto('EmailAddress'));
  await take(websitePattern, putInto('Website'));
  await take(lastDigitsPattern, (digits) => putLastDigits(row, digits, fieldFor));
  await take(labeledPhoneNumber, (number) => putPhoneNumber(row, number, spoken.query, fieldFor));

  await take(percentagePattern, (number) => putInto('WinProbability')(readCount(number.toLowerCase())));
  await take(employeesPattern, (number) => putInto('Employees')(Number(number)));

  const [amount] = getEntityMapping(NUMBER_ENTITY, row._getResourceName(), await loadEntityMap())?.params ?? [];
  const entities = constructBotEntities(rest, true);
  const numbers = valuesOf(entities, NUMBER_ENTITY).map((value) => (isObject(value) ? Number(value.number) : 0));
  const highest = Math.max(...numbers);
  const match = matchesOf(entities, NUMBER_ENTITY)[numbers.indexOf(highest)];
  const earlier = amount && hasField(amount.attribute) ? row.get(amount.attribute) : undefined;
  // After 120,000, "no, three freezers, 180" means 180,000.
  const isShort = highest >= 100 && Number(earlier) >= 1000 && isCorrection(spoken.query);
  // "5k more" changes the earlier amount.
  const isAmount =
    (highest >= 1000 || isShort) && match && !/^\s*(?:more|less|%|per)\b/i.test(spoken.query.slice(match.endOffset));
  if (isAmount && amount && hasField(amount.attribute)) {
    row.put(amount.attribute, isShort ? toNewAmount(highest, earlier, spoken.query) : highest);
    const [label = ''] =
      /(?:\b(?:about|around|roughly|worth|at|for|budget|revenue|amount|value|price|of|is|a)\s+)+$/i.exec(
        rest.query.slice(0, match.beginOffset),
      ) ?? [];
    rest = withoutWords(rest, match.beginOffset - label.length, match.endOffset);
  }

  await take(namePattern, (found) => putPerson(row, found, fieldFor) || putName(row, found, fieldFor));
  await take(contactPattern, (found) => (fieldFor('LastName') ? false : putPerson(row, found, fieldFor)));
  const jobField = fieldFor('JobTitle');
  if (jobField) {
    await take(jobPattern, (found) => putInto('JobTitle')(capitalize(found)));
    const job = findJob(rest);
    const start = job ? rest.query.indexOf(job) : -1;
    if (job && start >= 0) {
      row.put(jobField, capitalize(job));
      rest = withoutWords(rest, start, start + job.length);
    }
  }
  const end = fieldFor('EndDate');
  const length = end ? lengthPattern.exec(rest.query) : null;
  if (length && !/\b(?:by|back|out|forward|longer|shorter|later|earlier|sooner)\b/i.test(rest.query)) {
    const change = { query: `make it ${length[0]}`, entityMatches: {}, fullEntityMatches: {} };
    const dates = Object.entries(await readNewDates(row, change, hasField));
    for (const [field, value] of dates) row.put(field, value);
    const [preposition = ''] = /\b(?:for|lasting) (?:about )?$/i.exec(rest.query.slice(0, length.index)) ?? [];
    if (dates.length > 0) rest = withoutWords(rest, length.index - preposition.length, length.index + length[0].length);
  }
  return fillPriority(row, rest, fieldFor);
}

/** Matches words that only introduce a detail, as in "it's about the cold room". */
const introduction =
  /^(?:(?:and|so|also|oh|it|that|this|they|he|she|we|is|was|are|['’](?:s|re|ll)|will|be|for|about|regarding|called|named|call|want|wants|need|needs)(?![\p{L}])[\s,]*)+/iu;

/** Whether the subject of an activity only consists of its type and customer, as in "Meeting with Aoife Brennan". */
const isDerived = (text: unknown, customer: unknown): boolean =>
  !text || (typeof text === 'string' && text.endsWith(` ${customer}`) && /^\S+ (?:with|to) /.test(text));

/**
 * Uses what's left of a reply as the name, subject or place of an unsaved record, unless it has one. Returns the words
 * that the record still doesn't contain.
 */
export async function takeRest(
  before: Row,
  row: Row,
  rest: IBotResponse,
  fields: readonly CreateField[],
): Promise<{ readonly ignored: readonly SpokenValue[]; readonly isUsed: boolean }> {
  const fieldFor = await createFieldFinder(row, (name) => fields.some((field) => field.name === name));
  const ignored: SpokenValue[] = [];
  let isUsed = false;
  // Their words aren't part of a name.
  const text = matchesOf(constructBotEntities(rest, true), DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY).reduce(
    (words, { beginOffset, endOffset }) => withoutWords(words, beginOffset, endOffset),
    rest,
  ).query;
  const recordText = textOf(row);
  const isKnown = (word: string) => !describesSomething(word) || hasWordStart(recordText, word);
  const contact = row.getDefinition().getTypeDefinition().getReferences().get('contacts')?.sourceKey ?? '';
  const isOtherPerson = row.get(contact) !== before.get(contact);
  const isCorrected = isCorrection(rest.query);
  for (const missing of await findUnexplainedWords(before, row, rest, 'reply')) {
    if (missing.words.split(/\s+/).every(isKnown)) continue;
    // "The quality manager" is stored by name.
    if (isOtherPerson && findJob({ ...rest, query: missing.words }) !== undefined) continue;
    const readClause = (source: string) => {
      const starts = [...source.slice(0, missing.from).matchAll(/[,;]\s|\s{3,}|\band\s/g)];
      const clauseStart = Math.max(0, ...starts.map(({ 0: separator, index }) => index + separator.length));
      const [clause = ''] = /^.*?(?=\s*(?:[,;.!]?\s*$|[,;]\s|\s{3,}|\sand\s))/.exec(source.slice(clauseStart)) ?? [];
      return clause.trim();
    };
    const words = readClause(text).replace(/(?:\s+(?:by|on|at|for|in|with|from|until))+$/i, '');
    if (
      (isCorrected && correctField(row, words, fieldFor)) ||
      addSentence(row, readClause(rest.query), fieldFor) ||
      (await useText(row, words, fieldFor, fields, isCorrected))
    )
      isUsed = true;
    else ignored.push(missing);
  }
  return { ignored, isUsed };
}

/**
 * Adds the customer in "for Clonmel Mills" to a record without one, or the person in "with Pádraig" if they work there.
 */
async function addCustomer(row: Row, customerName: string): Promise<boolean> {
  const references = row.getDefinition().getTypeDefinition().getReferences();
  const [account, contact] = ['accounts', 'contacts'].map((type) => row.get(references.get(type)?.sourceKey ?? ''));
  const noAnswer = { query: '', entityMatches: {}, fullEntityMatches: {} };
  const person = account && !contact ? await findNamedEmployee(noAnswer, account, [customerName]) : undefined;
  const customer = account || contact ? person : await findCustomer(customerName);
  if (customer) await applyRecord(row, customer, customer._getResourceName());
  return customer !== undefined;
}

/** Adds a sentence such as "they also need a permit" to the description. Returns false for other texts. */
function addSentence(row: Row, clause: string, fieldFor: FindField): boolean {
  const field = fieldFor('Description');
  const remark = findAddedRemark(clause);
  if (!field || !remark) return false;
  row.put(field, [row.get(field), capitalize(remark)].filter(Boolean).join('. '));
  return true;
}

/** Matches verbs of sentences such as "the weather is awful", which aren't names. */
const verb = /\b(?:is|are|was|were|has|have|had|will|would|can|could|should|must|do|does|did|said|says)\b/i;

const onlyNumber = new RegExp(
  `^(?:(?:${[...numberNames, ...tens].join('|')}|hundred|thousand|and|\\d[\\d.,]*)[\\s-]*)+$`,
  'iu',
);
/** Matches "he likes golf", which isn't a name, either. "They want a cold room" names a deal. */
const statement = /^(?:(?:and|but|so|also|oh)[\s,]+)*(?:i|we|he|she|they) (?!(?:wants?|needs?|called|named)\b)\p{L}/iu;

/**
 * Replaces the first or last name of a new contact after "no, Hogan": the similar one, or the one that other people
 * have. Returns false if it's unclear which one that is.
 */
async function correctPerson(row: Row, spokenName: string, fieldFor: FindField): Promise<boolean> {
  const fields = ['FirstName', 'LastName'].map(fieldFor).filter((field) => field !== undefined);
  const likeness = (field: string, record = row) =>
    findBestMatch(spokenName, [String(record.get(field) ?? '')])[0]?.[0];
  const similar = fields.filter((field) => Number(likeness(field)) > 0.4);
  const { rows: people } =
    similar.length === 0 ? await search({ resource: 'contacts', words: spokenName, limit: 5 }) : { rows: [] };
  const [field, other] =
    similar.length > 0 ? similar : fields.filter((each) => people.some((person) => likeness(each, person) === 1));
  if (field && !other) row.put(field, capitalizeName(spokenName));
  return field !== undefined && !other;
}

async function useText(
  row: Row,
  clause: string,
  fieldFor: FindField,
  fields: readonly CreateField[],
  isCorrected: boolean,
): Promise<boolean> {
  const text = withoutCorrectionWords(clause).replace(introduction, '').trim();
  const [lastNameField, nameField, subjectField, placeField] = ['LastName', 'Name', 'Subject', 'Location'].map(
    fieldFor,
  );
  // "Sixty five" is an amount, and no name.
  if (onlyNumber.test(text) || /^same (?:time|day|place)\b/i.test(text)) return false;
  if (!describesSomething(text) || verb.test(text) || statement.test(withoutCorrectionWords(clause))) return false;
  // "Better make that" and "drop that" contain no name, either.
  if (
    /\b(?:it|that|this|them|him|her|past|later|earlier|sooner|instead)$|^(?:push|move|make|put|leave|drop|change|keep|bring|do|have|say|hold) (?:it|that|this|them)\b/i.test(
      text,
    )
  )
    return false;
  // "It's from a referral"
  const choice = await findByMeaning(
    row._getResourceName(),
    text.replace(/^(?:(?:came|comes|in|from|through|via|off|at|an?|the|our) )+/i, ''),
    fields,
  );
  if (choice) {
    row.put(...choice);
    return true;
  }
  const isPerson =
    /^\p{L}[\p{L}’'-]+(?: \p{L}[\p{L}’'-]+){1,3}$/u.test(text) &&
    !sentencePattern.test(text) &&
    !/\b(?:with|without|and|or|in|at|on|for|to|the|an?|one|two|double)\b/i.test(text);
  if (lastNameField && isCorrected && /^\p{L}[\p{L}’'-]+$/u.test(text)) return correctPerson(row, text, fieldFor);
  // "No, Brendan Keane"
  if (lastNameField) return isPerson && (isCorrected || !row.get(lastNameField)) && putPerson(row, text, fieldFor);
  const [, customerName] = /^(?:for|with|at) (.+)$/i.exec(clause.replace(correctionStart, '')) ?? [];
  if (customerName && (await addCustomer(row, customerName))) return true;
  const [, place] = /^(?:at|in) (.+)$/i.exec(text) ?? [];
  if (place && placeField && !row.get(placeField)) {
    row.put(placeField, capitalize(place));
    return true;
  }
  if (/^(?:with|to|at|in|by|on|from|until|before|after)\b/i.test(text)) return false;
  const descriptionField = fieldFor('Description');
  // "And a measuring tape"
  if (subjectField && descriptionField && /^(?:and|also|plus)\b/i.test(clause) && row.get(subjectField)) {
    const addition = `Also ${text.replace(/^also /i, '')}`;
    row.put(descriptionField, [row.get(descriptionField), addition].filter(Boolean).join('. '));
    return true;
  }
  // "And two copies" continues a report, but "it was about the doors" is its subject.
  if (row._getResourceName() === 'callReports' && descriptionField && !/\babout\b/i.test(clause)) {
    row.put(descriptionField, [row.get(descriptionField), capitalize(text)].filter(Boolean).join('. '));
    return true;
  }
  const type = row.getDefinition().getTypeDefinition();
  const customer = findCustomerName(row, await createFieldFinder(row, (name) => type.getAttribute(name) !== undefined));
  const field = subjectField ?? nameField;
  const isEmpty = field && (subjectField ? isDerived(row.get(field), customer) : !row.get(field));
  // "No, a spiral freezer" replaces the whole name of a deal.
  const isSale = ['opportunities', 'leads'].includes(row._getResourceName());
  if (field && (isEmpty || (isSale && isCorrected)) && !sentencePattern.test(text) && !(await findCustomer(text))) {
    row.put(field, capitalize(text.replace(/^(?:an?|the) /i, '')));
    return true;
  }
  const contactField = fieldFor('Contact');
  const isCapitalized = !/(?<!\p{L})\p{Ll}/u.test(text);
  return (
    isPerson && isCapitalized && contactField !== undefined && !row.get(contactField) && putPerson(row, text, fieldFor)
  );
}

/** Fields whose text users correct in part. */
const correctedFields = ['Subject', 'Name', 'FirstName', 'LastName', 'JobTitle', 'Description'];

/** Replaces the part of a text that the words correct. Returns false if it's unclear which part that is. */
function correctField(row: Row, words: string, fieldFor: FindField, rejected = ''): boolean {
  for (const field of correctedFields.map(fieldFor)) {
    const text = field && row.get(field);
    if (!field || typeof text !== 'string') continue;
    const changed = rejected ? replaceRejected(text, words, rejected) : correctText(text, words);
    const customer = findCustomerName(row, fieldFor);
    // The subject must not name another customer than the record.
    if (!changed || (customer && text.includes(String(customer)) && !changed.includes(String(customer)))) continue;
    const isCompany = row._getResourceName() === 'accounts' && field === fieldFor('Name');
    row.put(field, isCompany ? capitalizeWords(changed) : capitalize(changed));
    return true;
  }
  return false;
}

/**
 * Applies a correction such as "no, the brochure" to a text of the record. Returns false if it's unclear what it
 * replaces.
 */
export async function correctTexts(
  row: Row,
  { spokenQuery, query }: IBotResponse,
  hasField: HasField,
): Promise<boolean> {
  const reply = (spokenQuery ?? query).trim();
  const words = withoutCorrectionWords(reply);
  const [, newWords = words, rejected = ''] =
    /^(.+?)[\s,]+(?:not|instead of|rather than) ([^,.!]+)[\s.!]*$/i.exec(words) ?? [];
  // "Not the seals, the gaskets"
  const [, earlier = '', later = ''] =
    /^not (?:(?:the|an?) )?([^,]+?), (?:but )?(?:(?:the|an?) )?([^,]+)$/i.exec(words) ?? [];
  if (earlier) return correctField(row, later, await createFieldFinder(row, hasField), earlier);
  if (!rejected && !isCorrection(reply)) return false;
  return correctField(row, newWords, await createFieldFinder(row, hasField), rejected);
}
