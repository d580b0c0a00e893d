import type { Row } from '../../../model/row.ts';
import { findUserCountry, splitNumber } from '../../../scan/phoneNumbers.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { constructBotEntities, matchesOf } from '../../language/entities.ts';
import { describesSomething } from '../../language/ignoredWords.ts';
import { toOwnWords } from '../../language/ownWords.ts';
import { capitalize, capitalizeName, escapePattern, isSameName } from '../../language/phrases.ts';
import { findRequest, splitParts } from './remarks.ts';
import { withoutCorrectionWords } from './textCorrections.ts';

const { DATE_ENTITY, DURATION_ENTITY, NUMBER_ENTITY, FIELD_VALUE_ENTITY } = BotEntity;

/** Returns the record's field for a word of the assistant service, such as "DueDate". */
export type FindField = (word: string) => string | undefined;

export const findCustomerName = (row: Row, fieldFor: FindField): unknown =>
  ['Contact', 'Account']
    .map(fieldFor)
    .map((field) => field && row.get(field))
    .find(Boolean);

/**
 * Names an appointment after what the user has said, as in "Lunch with Nora Nobody" or "Van for service", if it belongs
 * to no known customer.
 */
function nameUnknownMeeting(answer: IBotResponse, type: string): string | undefined {
  const { query } = answer;
  const entities = constructBotEntities(answer, true);
  const [name] = matchesOf(entities, BotEntity.VK_RECORD_NAME);
  if (!name || !describesSomething(name.originalString)) return undefined;
  const start = name.beginOffset;
  const times = matchesOf(entities, DATE_ENTITY, DURATION_ENTITY, BotEntity.TIME_ENTITY).map(
    ({ beginOffset }) => beginOffset,
  );
  const partEnd = splitParts(query).find(({ to }) => start < to)?.to ?? query.length;
  const end = Math.min(partEnd, ...times.filter((time) => time > start));
  const text = query.slice(start, end).replace(/(?:[\s,]+(?:on|at|by|for|in|from|the))*[\s,.!]*$/i, '');
  const [, preposition] = /\b(with|at|to|for) (?:the )?$/i.exec(query.slice(0, start)) ?? [];
  // Without a list, "book the first one for Monday" doesn't say what it's about.
  if (/^(?:the )?(?:first|second|third|next|last|other) one$/i.test(text)) return undefined;
  return capitalize(preposition ? `${type} ${preposition.toLowerCase()} ${text}` : text);
}

/** Names an appointment or report after its customer, as in "Lunch with Marta Silva". */
export function nameMeeting(row: Row, answer: IBotResponse, fieldFor: FindField): string | undefined {
  const customer = findCustomerName(row, fieldFor);
  const types = matchesOf(constructBotEntities(answer, true), BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const [type = row._getResourceName() === 'callReports' ? 'call' : 'meeting'] =
    /\b(?:meeting|visit|lunch|breakfast|dinner|coffee|demo|call|e-?mail)\b/i.exec(
      types.map(({ originalString }) => originalString).join(' '),
    ) ?? [];
  const isCompany = customer !== undefined && customer === row.get(fieldFor('Account') ?? '');
  const preposition = isCompany && type.toLowerCase() === 'visit' ? 'to' : 'with';
  const isReport = row._getResourceName() === 'callReports';
  if (!customer) return isReport ? undefined : nameUnknownMeeting(answer, type.toLowerCase());
  return `${capitalize(type.toLowerCase())} ${preposition} ${customer}`;
}

/** Matches the beginning of sentences about the customer or a value, which aren't names. */
export const sentencePattern =
  /^(?:he|she|they|we|i|it|there|who|wants?|needs?|looking|interested|should|must|will|is|are|was|has|have|asked|something|maybe|probably|contact|mobile|phone|email|also|and|but|so|called|named|met|saw|spoke|talked|heard|gave|referred)\b/i;

const particles = 'ó|ní|nic|mac|uí|de|del|della|van|von|der|den|la';
/** Separates first names from surnames such as "Ó Sé" or "van der Berg". */
export const surnamePattern = new RegExp(`^(.+?)\\s((?:(?:${particles})\\s)*\\S+)$`, 'iu');

const namePart = "\\p{Lu}[\\p{L}’'-]+";
const personPattern = new RegExp(
  `(?:[,:]|^[Aa]dd)\\s*(${namePart}(?: ${namePart})*(?: (?:${particles}))* ${namePart})`,
  'u',
);

/** Finds the name in "add a contact there, Mary Moran" or "add Mary Moran at Mallow Creamery as a contact". */
export function findPersonName(row: Row, answer: IBotResponse): string | undefined {
  const [, name = ''] = personPattern.exec(answer.query) ?? [];
  return name && !Object.values(row.currentValues).includes(name) ? name : undefined;
}

/**
 * Matches the customer of a new lead, as in "a lead for Murphy Seafood in Dingle, …" or "for Pat Moloney at Moloney
 * Meats, …".
 */
const newCustomerPattern =
  /^[\s,:]*(?:for|from|with|at)\s+(?!(?:an?|the|some|two|three|\d+|him|her|them|it|that|this)\b)(?<first>[^,;.]+?)(?:\s+(?:at|from|of)\s+(?<second>[^,;.]+?))?(?:\s+in\s+(?<town>\p{L}+(?: \p{L}+)?))?(?=\s*[,;.]|\s+(?:he|she|they|his|her|their|worth|about|budget|for|wants?|needs?)\b|\s+[€\d]|\s*$)/iu;
const newContactPattern = /,\s*(?:the )?contact(?: is|:)?\s+(?<person>\p{L}[\p{L}’' -]+\p{L})/iu;
const valueWords =
  /\b(?:(?:his|her|their) (?:mobile|phone|number).*|budget|about|around|worth|hot|warm|cool|contact [^,]*|thousand|grand|million|euros?)\b|[€\d]\S*/giu;

/**
 * Fills in the company, its town and the person of a new lead that aren't in the CRM yet. Only leads can have such
 * customers.
 */
export function fillNewCustomer(row: Row, answer: IBotResponse, fieldFor: FindField): void {
  const [accountField, contactField] = ['Account', 'Contact'].map(fieldFor);
  const type = row.getDefinition().getTypeDefinition();
  const request = findRequest(row, answer);
  if (row._getResourceName() !== 'leads' || !accountField || !contactField || !request) return;
  const text = answer.query.slice(request.endOffset);
  const found = newCustomerPattern.exec(text);
  const { first = '', second, town } = found?.groups ?? {};
  const person = newContactPattern.exec(text)?.groups?.person ?? (second && first);
  const company = second ?? first;
  // In "a lead for blast chillers", there is no company.
  const hasTitle = describesSomething(text.slice(found?.[0].length).replace(valueWords, ' '));
  const isName = /^\p{Lu}/u.test(company) || hasTitle || second !== undefined;
  if (!row.get(accountField) && !row.get(contactField) && company && isName) {
    row.put(accountField, capitalizeName(company));
    const townField = ['PrimaryContactCity', 'City'].find((name) => type.getAttribute(name));
    if (town && townField) row.put(townField, capitalizeName(town));
  }
  const isOther = person && !isSameName(String(row.get(contactField) ?? ''), person);
  if (!isOther || !row.get(accountField) || isSameName(String(row.get(accountField)), person)) return;
  const reference = type.getReferences().get('contacts')?.sourceKey;
  if (reference) row.put(reference, null);
  row.put(contactField, capitalizeName(person));
}

/** Fills in the phone number of a lead's person, or clears it, if they aren't a contact yet. */
export async function fillPhoneOfLead(row: Row, phoneNumber: string | undefined): Promise<void> {
  const type = row.getDefinition().getTypeDefinition();
  const reference = type.getReferences().get('contacts')?.sourceKey;
  if (!type.getAttribute('PrimaryContactPhoneCountryCode') || (reference && row.get(reference))) return;
  const { countryCode, number } = phoneNumber
    ? splitNumber(phoneNumber, await findUserCountry())
    : { countryCode: null, number: null };
  row.put('PrimaryContactPhoneCountryCode', countryCode);
  row.put('PrimaryContactPhoneNumber', number);
}

const jobs =
  '(?<=\\b(?:maintenance|production|plant|warehouse|technical|team|shift|project) )lead|' +
  'manager|director|buyer|owner|engineer|supervisor|assistant|officer|accountant|foreman|secretary|technician|planner|receptionist|driver|chef|baker|clerk|consultant|coordinator|co-ordinator|administrator|controller|operator|inspector|specialist|executive|fitter|boss|ceo|cfo|coo|md';

const subject = '(?:(?!(?:at|for|from|in|there)\\b)[\\p{L}&-]+ ?){1,5}(?<! )';

/** Matches a contact's job, as in "she's the purchasing manager" or "Mary Moran, buyer at Mallow Creamery". */
const jobPattern = new RegExp(
  `^(?:(?:(?:s?he|who)(?:['’]?s)?|and|is|works (?=as\\b)|as|their|the|an?|our|new)\\s+)*((?:(?!(?:at|for|from|with)\\b)[\\p{L}&-]+ ){0,5}(?:${jobs})(?: of ${subject})?|(?:\\p{L}+ )?head of ${subject})(?: (?:there|(?:at|for|in|from)(?: .+)?))?$`,
  'iu',
);

export const findJob = ({ query }: IBotResponse): string | undefined =>
  splitParts(query)
    .map(({ from, to }) => jobPattern.exec(withoutCorrectionWords(query.slice(from, to)))?.[1])
    .find((job) => job !== undefined);

/** Removes a customer such as "for Mallow Creamery" from a text. Users often say only the first words of the name. */
function withoutCustomer(text: string, customer: string): string {
  const words = customer.split(' ');
  for (let count = words.length; count > 0; count--) {
    const name = escapePattern(words.slice(0, count).join(' '));
    const preposition = '(?:^|\\s)(?:for|at|with|from|in|of|to) (?:the )?';
    const beforeName = count > 1 || words.length === 1 ? `(?:${preposition})?` : preposition;
    const match = new RegExp(`${beforeName}(?<![\\p{L}\\p{N}])${name}(?![\\p{L}\\p{N}])`, 'iu').exec(text);
    if (match) return text.slice(0, match.index) + text.slice(match.index + match[0].length);
  }
  return text;
}

/** Matches the beginning of "Oisín Hayes wants an ice machine". */
const wishPattern =
  /^.*\b(?:wants?|needs?|(?:is |are )?(?:looking for|interested in)|asked (?:for|about))\s+(?:to (?:buy|get|order)\s+)?/i;

/**
 * Finds the name of a new lead or deal, as in "a deal for Dunmore Bakery Group, oven room cooling" or "a deal with
 * Dunmore Bakery Group for a second oven".
 */
export function findTitle(row: Row, answer: IBotResponse, fieldFor: FindField): string | undefined {
  const { query } = answer;
  const entities = constructBotEntities(answer, true);
  const customers = ['Account', 'Contact'].map(fieldFor).flatMap((field) => (field && row.get(field)) || []);
  const valueStarts = matchesOf(
    entities,
    NUMBER_ENTITY,
    DATE_ENTITY,
    DURATION_ENTITY,
    FIELD_VALUE_ENTITY,
    BotEntity.VK_STANDARD_FIELDS,
  ).map(({ beginOffset }) => beginOffset);
  const named = /\b(?:called|named|titled|entitled)\s+/i.exec(query);
  const request = findRequest(row, answer);
  const starts = [...(named ? [named.index + named[0].length] : []), ...(request ? [request.endOffset] : [])];
  const parts = splitParts(query);
  const candidates = [
    ...starts.map((from) => ({ from, to: parts.find((part) => from < part.to)?.to ?? query.length })),
    ...parts.filter(({ from }) => from > (request?.beginOffset ?? 0)),
  ];
  for (const { from, to } of candidates) {
    const end = Math.min(to, ...valueStarts.filter((start) => start >= from));
    const text = customers
      .reduce((rest: string, customer) => withoutCustomer(rest, String(customer)), query.slice(from, end))
      .replace(wishPattern, '')
      .replace(
        /(?:(?:^|[\s,]+)(?:worth|for|about|around|at|to close|clos(?:e|es|ing)|on|in|by|with|an?|the|and|value|budget|price))+\s*$/i,
        '',
      )
      .replace(/^[\s,:]*(?:(?:for|about|on)\s+)?(?:(?:an?|the)\s+)?/i, '')
      .replace(/^in \p{L}+(?: \p{L}+)?\s*$/iu, '')
      .replace(/^["“']([^"”]+)["”']$/, '$1')
      .replace(/[\s.!]+$/, '')
      .trim();
    // In "a lead from Nobody & Sons", the name belongs to an unknown customer.
    const isCustomer =
      /^(?:at|from|with)\b|^(?:for) \p{Lu}/iu.test(query.slice(from, end).trim()) && /^\p{Lu}/u.test(text);
    const isName =
      describesSomething(text) &&
      !sentencePattern.test(text) &&
      !/^(?:the )?same(?: thing| again)?$/i.test(text) &&
      !/^(?:the )?(?:budget|revenue|amount|value|price|source|rank|stage|status|priority|probability)\b/i.test(text) &&
      text.split(' ').length <= 7;
    if (isName && !isCustomer) return capitalize(toOwnWords(text, answer));
  }
  return undefined;
}
