import type { Row } from '../../../model/row.ts';
import type { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import type { FullMatch, IBotResponse } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { constructBotEntities, matchesOf, withoutWords } from '../../language/entities.ts';
import { findIgnoredWords, includes, type Span, spanOf } from '../../language/ignoredWords.ts';
import { isSpoken } from '../../language/ownWords.ts';
import { hasWordStart } from '../../language/phrases.ts';
import {
  fieldLabel,
  findIgnoredValues,
  findSpan,
  kindOfNumber,
  readValues,
  type SpokenValue,
} from './ignoredValues.ts';
import { lengthPattern } from './lengths.ts';

const {
  DATE_ENTITY,
  DURATION_ENTITY,
  TIME_ENTITY,
  VK_PRONOUNS,
  VK_RECORD_NAME,
  VK_STANDARD_FIELDS,
  VK_STANDARD_OBJECT_ENTITY,
  STOPWORDS_ENTITY,
} = BotEntity;

/** Types of records with a duration. */
const meetingTypes = ['appointments', 'callReports'];

/** In "book a visit there on Monday", "there" doesn't begin a clause. */
const thereIs = "there(?=['’]| (?:is|are|was|were|will|has|have|had|may|might|could|should|must|seems?)\\b)";
const subject = `(?:he|she|they|we|i|it|${thereIs}|who|which)(?:['’]\\p{L}+)?`;
/** Separates the parts of an utterance, even if the user dictates it without punctuation. */
const separator = new RegExp(
  `[.!?;:]+\\s+|,(?!\\d)\\s*|\\s+[-–]+\\s+|\\n+|\\s+(?=(?:(?:and|but|so|because|since) )?${subject}\\s\\p{L})|\\s+(?=and (?:note|mention|say|remember|bring|take) )`,
  'giu',
);

const remarkPattern = new RegExp(`[,.;]\\s+${subject}\\s\\p{L}`, 'iu');

/** Finds the words before the remark in "and note that she's vegetarian". */
const introduction =
  /^(?:(?:and|but|so|also|plus|then|please)\s+)*(?:(?:(?:add |make )?(?:a )?note|mention|say|add|remember|write down)\s+(?:down\s+)?that\s+)?/i;

const addedRemark =
  /^(?:(?:and|but|oh|also|plus|please)[\s,]+)*(?:(?:(?:add |make )?(?:a )?note|mention|say|add|remember|write down)\s+that\s+(?=\S+\s\S)|(?=(?:he|she|they|(?:(?:the|our|my) )?next steps? (?:is|are|will be)|we (?:talked|spoke|discussed|agreed|looked)|(?:bring|mention|explain|don['’]?t forget|ask about) (?!(?:it|that|this)\b))\b))(\S.*?)[\s.!]*$/i;

/** Finds what the user adds to an unsaved record with "and add that she's vegetarian" or "she's vegetarian". */
export const findAddedRemark = (query: string): string | undefined => addedRemark.exec(query.trim())?.[1];

interface Remark extends Span {
  readonly text: string;
  /** The part that the record doesn't contain. */
  readonly missingText?: string;
}

/** Splits an utterance into clauses. */
export function splitParts(query: string): readonly Span[] {
  const parts: Span[] = [];
  let from = 0;
  for (const { 0: words, index } of query.matchAll(separator)) {
    parts.push({ from, to: index });
    from = index + words.length;
  }
  return [...parts, { from, to: query.length }].filter((part) => part.to > part.from);
}

/** Removes a remark such as the one in "send her the drawings, she needs them for the board". */
export function withoutRemark(text: string): string {
  const remarkStart = text.search(remarkPattern);
  return remarkStart < 0 ? text : text.slice(0, remarkStart);
}

/** Joins neighboring parts if the text between them meets a condition. */
function joinParts(parts: readonly Span[], isJoined: (between: string) => boolean, query: string): readonly Span[] {
  const joined: Span[] = [];
  for (const part of parts) {
    const last = joined.at(-1);
    if (last && isJoined(query.slice(last.to, part.from))) joined[joined.length - 1] = { from: last.from, to: part.to };
    else joined.push(part);
  }
  return joined;
}

/**
 * Finds the part of an utterance that requests another record than the new one, as in "log the call and remind me to
 * ring him on Friday". Only one request is handled.
 */
export function findOtherRequest({ query, ...answer }: IBotResponse, resource: string): Remark | undefined {
  const type = '(?:meeting|appointment|visit|lunch|task|reminder|call|note|lead|deal|opportunity|contact)';
  // Days are replaced with this sign, because the service also knows forms such as "tmrw".
  const day = '\u0000';
  const entities = constructBotEntities({ query, ...answer }, true);
  const text = matchesOf(entities, DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY).reduce(
    (rest, { beginOffset, endOffset }) =>
      rest.slice(0, beginOffset) + day.repeat(endOffset - beginOffset) + rest.slice(endOffset),
    query,
  );
  const request = `(?:remind me\\b|(?:create|add|book|schedule|set(?: up)?|arrange|log|make|put in) (?:an?|another) (?:\\p{L}+ )?${type}\\b|(?:another )?one to \\p{L}|another to \\p{L}|(?<=\\b(?:remind|task)\\b.*and )to \\p{L}(?=.*${day})|(?:an?|another) ${type}\\b(?=.*${day}| (?:to|about|for|with)\\b))`;
  // "A task for Ronan to send the quote and one for Gerard to send the drawings"
  const otherOne = `(?:one|another(?: one)?) for \\p{L}[\\p{L}’' -]{1,40}? to \\p{L}`;
  const match = new RegExp(
    `(?:[,.;]\\s+|\\s+(?=and|then|also|plus))(?:(?:and|then|also|plus|please)\\s+)*(?=(?<=(?:${day}|\\d).*|\\blog .*)${request}|(?<=\\b${type}\\b.*)${otherOne})`,
    'iu',
  ).exec(text);
  if (!match) return undefined;
  const from = match.index + match[0].length;
  const types = matchesOf(entities, VK_STANDARD_OBJECT_ENTITY).filter(({ value }) => value === resource);
  const isSecond = types.length > 0 && types.every(({ beginOffset }) => beginOffset >= from);
  // In "I was talking to Ana on Friday, remind me to call her", there's only one request.
  if (isSecond && !/\p{L}/u.test(match[0])) return undefined;
  return isSecond
    ? { from: 0, to: from, text: query.slice(0, match.index) }
    : { from: match.index, to: query.length, text: query.slice(from).replace(/[\s.!]+$/, '') };
}

/** Finds the user's words for the type of the new record, or for the first type if that one isn't mentioned. */
export function findRequest(row: Row, answer: IBotResponse): FullMatch | undefined {
  const types = [...matchesOf(constructBotEntities(answer, true), VK_STANDARD_OBJECT_ENTITY)].sort(
    (one, other) => one.beginOffset - other.beginOffset,
  );
  return types.find(({ value }) => value === row._getResourceName()) ?? types[0];
}

/** Matches wishes that follow without a comma, as in "visited Gerard he wants a quote by the end of January". */
const wishPattern =
  /(?<=\S)\s+(?:(?:he|she|they|who)(?:['’](?:d|ll|s|re))? (?:(?:\p{L}+ly|just|also|still) )?(?:(?:would|will|wants?|needs?|expects?|hopes?|plans?|asked|must|have to|has to)\b|(?:is|are|was|were) (?:\p{L}+ing|keen|interested)\b|like\b)|(?:and|but) (?:wants?|needs?|would like|asked)\b)/iu;

/**
 * Removes the customer's wishes from the analysis of a report, as in "met Helen, she'd like a demo in February". Keeps
 * a request that follows them, because it says whether the report is about a call or a visit.
 */
export function withoutWishes(row: Row, answer: IBotResponse): IBotResponse {
  const starts = [/[,.;]\s+(?:(?:and|but)\s+)?(?:he|she|they)\b/i, wishPattern].map((each) =>
    answer.query.search(each),
  );
  const start = Math.min(...starts.filter((each) => each >= 0));
  if (start === Number.POSITIVE_INFINITY) return answer;
  const requestStart = findRequest(row, answer)?.beginOffset ?? 0;
  return withoutWords(answer, start, requestStart > start ? requestStart : answer.query.length);
}

/**
 * Finds what the user says in addition to the request for a new record, if the record doesn't contain it, as in "log a
 * call with Aoife, she wants a quote".
 */
export function findRemarks(row: Row, answer: IBotResponse): readonly Remark[] {
  const { query } = answer;
  const entities = constructBotEntities(answer, true);
  const request = findRequest(row, answer);
  const values = readValues(row, answer);
  const length = meetingTypes.includes(row._getResourceName()) ? findSpan(lengthPattern, query) : undefined;
  const known = [request && spanOf(request), length, findSpan(kindOfNumber, query)].filter(
    (span) => span !== undefined,
  );
  const parts = splitParts(query);
  // In "60% chance", the value is stored without the name of its field. The analysis turns the field in "proposal
  // stage" into a stopword.
  const fields = matchesOf(entities, VK_STANDARD_FIELDS, STOPWORDS_ENTITY)
    .filter(({ entityName }) => entityName === VK_STANDARD_FIELDS)
    .map(spanOf)
    .filter((field) => {
      const part = parts.find((each) => includes(each, field.from));
      return part && values.some(({ from, isUsed }) => isUsed && includes(part, from));
    });
  // Codes aren't words: all appointments contain "BUSY", but not the "he was busy" of a report.
  const recordText = Object.values(row.currentValues)
    .filter((value) => typeof value === 'string' && !/^[A-Z]+(?:_[A-Z]+)*$/.test(value))
    .join('\n');
  const missing = findIgnoredWords(
    query,
    values,
    (word, position) =>
      [...known, ...fields].some((span) => includes(span, position)) ||
      fieldLabel.test(word) ||
      hasWordStart(recordText, word),
  );
  const findMissing = (part: Span): readonly Span[] =>
    missing
      .map(({ from, to }) => ({ from: Math.max(from, part.from), to: Math.min(to, part.to) }))
      .filter(({ from, to }) => from < to);
  const requestStart = request?.beginOffset ?? parts[0]?.from ?? 0;
  const isRequest = ({ from, to }: Span) => from <= requestStart && requestStart < to;
  const otherParts = parts.filter((part) => !isRequest(part));
  // In "they want it before Easter", "it" doesn't begin another sentence.
  const sentences = joinParts(otherParts, (between) => between.trim() === '', query);
  const missingSentences = sentences.filter((part) => findMissing(part).length > 0);
  const remarks = joinParts(missingSentences, (between) => !/\p{L}/u.test(between), query);
  return remarks.map(({ from, to }) => {
    const start = from + (introduction.exec(query.slice(from, to))?.[0].length ?? 0);
    const missing = findMissing({ from: start, to });
    const text = query.slice(start, to).replace(/[\s.,;]+$/, '');
    // For Moran Meats, the "Moran" in "contact is Paul Moran" is missing, too.
    const isName = /^\p{L}+(?: \p{L}[\p{L}’'-]*){0,2}$/u.test(text);
    const missingText = isName ? text : query.slice(missing[0]?.from ?? start, missing.at(-1)?.to ?? to);
    return { from: start, to, text, missingText };
  });
}

/** Matches words for a day that was mentioned before, as in "stick in a visit then at 2". */
const earlierDayPattern =
  /\b(?:the )?\d{1,2}(?:st|nd|rd|th)\b(?: of \p{L}+)?|\bthen(?= at\b|[\s.!]*$)|\b(?:that|the same) (?:day|morning|afternoon|evening)\b/iu;

/** Matches a day that depends on another one, as in "a reminder for the day before to print the drawings". */
const relativeDayPattern =
  /(?<=\bremind me )then\b|\b(?:the (?:day|morning|evening|night|week)|(?:an?|one|two|three|\d+) (?:hours?|days?|weeks?)) (?:before(?:hand)?|after)\b|\b(?:that|the same) (?:day|morning|afternoon|evening)\b/i;

/**
 * Matches a customer whom only the conversation could identify, as in "remind me to ring him" or "a lead for them".
 */
const unnamedPersonPattern =
  /(?:(?:\bto|:)\s+\p{L}+|\b(?:lead|deal|opportunity|meeting|visit|call|appointment|task) (?:for|with)) (him|her|them)(?=[\s.,!]|$)/iu;

/**
 * Finds everything in a request for a new record that the record doesn't contain, so that the answer can mention it.
 */
export function findOmissions(row: Row, answer: IBotResponse, request: BotQueryRequest): readonly SpokenValue[] {
  const remarks = findRemarks(row, answer);
  const days = matchesOf(constructBotEntities(answer, true), DATE_ENTITY, DURATION_ENTITY);
  const isMeeting = meetingTypes.includes(row._getResourceName());
  const [earlierDay] =
    (days.length === 0 &&
      ((isMeeting && earlierDayPattern.exec(answer.query)) || relativeDayPattern.exec(answer.query))) ||
    [];
  const [, person] = unnamedPersonPattern.exec(answer.query) ?? [];
  const otherWords = remarks.reduce((rest, { from, to }) => withoutWords(rest, from, to), answer);
  return [
    ...(earlierDay ? [{ entity: isMeeting ? VK_RECORD_NAME : DATE_ENTITY, words: earlierDay, value: earlierDay }] : []),
    ...(person ? [{ entity: VK_PRONOUNS, words: person, value: person }] : []),
    ...findIgnoredValues(row, otherWords, request),
    ...remarks.map(({ text, missingText = text }) => ({
      entity: VK_RECORD_NAME,
      words: missingText,
      value: missingText,
    })),
  ].filter(({ words }) => isSpoken(words, answer));
}
