import type { JsonObject } from '../route.ts';
import { toAnalysis } from './analysis.ts';
import { type OtherReadings, readComment, readOfferedTime } from './comments.ts';
import {
  applyCorrection,
  joinDay,
  splitObjects,
  splitReason,
  splitRequests,
  toDirectQuestions,
  toImperatives,
} from './corrections.ts';
import { type Interpretation, interpret } from './interpret.ts';
import { addMealtime, addMeeting } from './mealtimes.ts';
import { addMeanings } from './meanings.ts';
import { addLengthOfMissedCall } from './missedCalls.ts';
import { addThen, findNamedDay } from './namedDays.ts';
import { compile, type Found, knownWords, type Reading } from './notation.ts';
import { addOmittedWords } from './omissions.ts';
import type { Context } from './sentence.ts';
import { correctDays, correctSpelling, removeRepetitions } from './spelling.ts';
import { findTense } from './tense.ts';
import { findUnknownWords } from './unknownWords.ts';
import { findMentions } from './values/mentions.ts';
import { addApostrophes, type Name, type Names, noNames } from './values/names.ts';
import { isQuestion } from './values/readText.ts';
import { UserTime } from './values/userTime.ts';
import { addWhereabouts } from './whereabouts.ts';
import { toWords, type Word } from './words.ts';

const weakWords = /^(?:also|already|just|please|really)$/;

/** "Write also to Helen" and "do we have already a meeting with her", but not in the user's own text. */
function interpretWithoutFillers(text: string, words: readonly Word[], context: Context): Interpretation | undefined {
  const others = words.filter((word) => !weakWords.test(word.text));
  const interpretation = others.length < words.length ? interpret(text, others, context) : undefined;
  const isOwnText = interpretation?.found.some(({ slot }) => slot === 'text' || slot === 'message');
  return interpretation?.intent && !isOwnText ? interpretation : undefined;
}

/** "Call Gerard, no wait, call Ana" is only about Ana. */
function interpretRestart(text: string, words: readonly Word[], context: Context): Interpretation | undefined {
  const at = words.findIndex(
    ({ text: word }, index) => word === 'no' && /^(?:wait|sorry)$/.test(words[index + 1]?.text ?? ''),
  );
  const [first, last] = [words.slice(0, at), words.slice(at + 2)].map((part) => interpret(text, part, context));
  return at > 0 && last?.intent && last.intent === first?.intent ? last : undefined;
}

/** "The second one, move it to Thursday" moves the second one. */
function interpretObjectFirst({ sentence }: Interpretation): Interpretation | undefined {
  const { text, words, context } = sentence;
  const starts = [0, ...sentence.read('opening', 0).map(({ end }) => end)];
  for (const start of new Set(starts)) {
    for (const { end } of sentence.read('object', start)) {
      const at = words.findIndex((word, index) => index > end && word.text === 'it');
      if (at < 0) continue;
      const reordered = [...words.slice(end, at), ...words.slice(start, end), ...words.slice(at + 1)];
      const interpretation = interpret(text, reordered, context);
      if (interpretation.intent === 'Update Sales Records') return interpretation;
    }
  }
  return undefined;
}

/** "A meeting on Monday at 10 next week" */
function interpretSplitDay(text: string, words: readonly Word[], context: Context): Interpretation | undefined {
  const joined = joinDay(words);
  const interpretation = joined && interpret(text, joined, context);
  return interpretation?.intent ? interpretation : undefined;
}

/** "I'm on my way to Ballymore, who am I meeting?" */
function interpretAtPlace({ sentence }: Interpretation): Interpretation | undefined {
  const interpretations = addWhereabouts(sentence).map((order) => interpret(sentence.text, order, sentence.context));
  return interpretations.find(({ intent = '' }) => /^Get/.test(intent));
}

/** "Tell me when the meeting is" */
function interpretIndirectQuestion(text: string, words: readonly Word[], context: Context): Interpretation | undefined {
  for (const order of toDirectQuestions(words)) {
    const interpretation = interpret(text, order, context);
    if (/^Get/.test(interpretation.intent ?? '')) return interpretation;
  }
  return undefined;
}

/** Maximum number of words of a reason. Longer ones are likely to say something that should be saved. */
const maxReason = 7;

/** "We got it, mark it as won" and "that's a Saturday, move it to Monday" are only about the second part. */
function interpretAfterReason({ sentence }: Interpretation): Interpretation | undefined {
  const { text, words, context } = sentence;
  const at = words.findIndex((_, index) => index > 1 && sentence.followsComma(index));
  const isReason = at <= maxReason && /^(?:he|she|they|we|i|it|that)$/.test(words[0]?.text ?? '');
  if (at < 0 || !isReason || findMentions(sentence, 0, at).some(({ slot }) => slot === 'parent')) return undefined;
  const interpretation = interpret(text, words.slice(at), context);
  // "I'm half an hour late, move the meeting" says how far to move it, but not in a way that's known.
  const isChange = interpretation.intent === 'Update Sales Records';
  const hasNewValue = interpretation.found.some(({ slot }) => slot === 'new');
  const saysValue = words.slice(0, at).some((_, index) => sentence.read('newValue', index).length > 0);
  if (isChange && !hasNewValue && saysValue) return undefined;
  // "That's done, call her" is a change, too.
  const isRequest = interpret(text, words.slice(0, at), context).intent === 'Update Sales Records';
  if (isRequest && !isChange) return undefined;
  // "I can't make it, cancel it" is about an appointment, but "cancel" alone starts over.
  const isCanceled = interpretation.intent === 'Cancel' && interpretation.found.some(({ slot }) => slot === 'pronoun');
  return isCanceled || /^(?:Update|Create|Call|Send)/.test(interpretation.intent ?? '') ? interpretation : undefined;
}

/** Words with which a sentence is about a person without a name */
const personWords =
  /^(?:who|whom|whose|(?:some|any|every)(?:one|body)|else|other|another|boss|owner|wife|husband|colleagues?|(?:wo)?m[ae]n|guys?|lady|person|people|contacts?|customers?|clients?)$/;

/** Whether a task's subject contains the name of the person whom the user has called, if they say it. */
function isNamedIn(task: string, found: readonly Found[]): boolean {
  const person = found.find(({ slot }) => slot === 'parent')?.value as Name | undefined;
  return (
    !person ||
    person.text
      .toLowerCase()
      .split(' ')
      .some((word) => task.includes(` ${word}`))
  );
}

const hasCloseDate = (found: readonly Found[]) =>
  found.some(({ slot, value }) => slot === 'field' && value === 'CloseDate');

/**
 * Returns what the text of a report says about another record, as in "I called Aoife, the drawings are sent". The app then
 * tells the user how to change that record, too.
 */
function findChange({ sentence, found }: Interpretation): string | undefined {
  const { text, words, context } = sentence;
  const report = found.find(({ slot }) => slot === 'text');
  const isReport = found.some(({ slot, value }) => slot === 'type' && value === 'callReports');
  if (!isReport || !report || found.some(({ slot }) => slot === 'completed')) return undefined;
  // "I called Gerard back and he's fine" can also complete a task to call him.
  const isReturned = words.slice(0, report.from).some(({ text: word }) => word === 'back');
  const tasks = context.names.phrases.tasks?.split('|') ?? [];
  const hasCall = tasks.some((task) => /\b(?:call|phone|ring)\b/.test(task) && isNamedIn(task, found));
  if (isReturned && hasCall) return sentence.textOf(0, report.from).replace(/\W+(?:and)?$/u, '');
  const isStart = (at: number) => at === report.from || sentence.followsComma(at) || words[at - 1]?.text === 'and';
  const starts = words.flatMap((_, at) => (at >= report.from && at < report.to && isStart(at) ? [at] : []));
  for (const [index, from] of starts.entries()) {
    const to = starts[index + 1] ?? report.to;
    const clause = sentence.textOf(from, to);
    // After the report, "that's done" alone would be about the report.
    if (sentence.read('itIsDone', from).some(({ end }) => end === to))
      return `${text.slice(0, words[report.from]?.from)}${clause}`;
    const change = interpret(text, words.slice(from, to), context);
    // "She'll sign on Friday" is a result, too.
    const isResult = change.found.some(({ slot, value }) => slot === 'pronoun' && value === 'he');
    if (change.intent === 'Update Sales Records' && !(isResult && hasCloseDate(change.found))) return clause;
  }
  return undefined;
}

const readValue = compile('{clock}|{moment}|{amount}');
const readBooking = compile('[{opening}] (book|schedule|arrange|plan)');

const intentOf = ({ intentMatches }: JsonObject): unknown => Object(intentMatches).summary?.[0]?.intent;

/** Returns what a sentence means after a call, and after a record was saved. */
function understandReadings({ afterCall, afterSave }: OtherReadings, { time, names }: Context): JsonObject {
  const readings = Object.entries({ afterCall, afterSave }).flatMap(([name, query]) => {
    const analysis = query === undefined ? undefined : understand(query, time, names);
    return analysis && !analysis.unknownWords ? [[name, addMeanings(analysis)] as const] : [];
  });
  return Object.fromEntries(readings);
}

/**
 * Simulates a company's assistant service. Returns the intent of a sentence, and the records, fields, dates and names
 * in it. If the whole sentence has no meaning, returns the unknown words instead.
 */
export function understand(text: string, time = new UserTime(new Date()), names: Names = noNames): JsonObject {
  const words = toImperatives(correctDays(addApostrophes(removeRepetitions(text, toWords(text)), names)));
  const context = { names, time };
  const interpretation = interpret(text, words, context);
  const corrected = interpretation.intent
    ? interpretation
    : (interpretRestart(text, words, context) ??
      interpretWithoutFillers(text, words, context) ??
      interpretObjectFirst(interpretation) ??
      interpretAfterReason(interpretation) ??
      interpretIndirectQuestion(text, words, context) ??
      interpretAtPlace(interpretation) ??
      interpretSplitDay(text, words, context) ??
      interpret(text, correctSpelling(words, names), context));
  if (corrected.intent) {
    const { sentence, intent, found } = corrected;
    // "I'm meeting Gerard on Monday instead of Tuesday" isn't about another meeting.
    const isReplaced = ({ slot, from }: Found) =>
      slot === 'former' && sentence.wordsOf(from - 2, from) === 'instead of';
    const replaced = intent === 'Create Sales Records' ? found.find(isReplaced) : undefined;
    if (replaced) {
      const unknownWords = [sentence.textOf(replaced.from - 2, replaced.to)];
      return { query: text, unknownWords, entityMatches: {}, fullEntityMatches: {} };
    }
    const meeting = intent === 'Create Sales Records' ? addMeeting(sentence, found) : found;
    const tense = findTense(text, intent, found);
    const report = found.find(({ slot }) => slot === 'text');
    const isReport = found.some(({ value }) => value === 'callReports' || value === 'Note');
    const namedDay = isReport && report ? findNamedDay(sentence, report.from, report.to) : undefined;
    const complete = addThen(sentence, intent, addMealtime(sentence, addLengthOfMissedCall(sentence, meeting)));
    const analysis = {
      ...toAnalysis(sentence, intent, complete),
      ...(tense && { tense }),
      ...(namedDay && { namedDay }),
    };
    const nextQuery = findChange(corrected);
    const readings = intent === 'Update Sales Records' ? readOfferedTime(sentence) : {};
    return { ...analysis, ...(nextQuery && { nextQuery }), ...understandReadings(readings, context) };
  }
  const correctedText = applyCorrection(interpretation.sentence);
  if (correctedText !== undefined) {
    const analysis = understand(correctedText, time, names);
    if (!analysis.unknownWords) return { correctedQuery: correctedText, ...analysis, query: text };
  }
  for (const [first, nextQuery] of splitRequests(interpretation.sentence)) {
    const [request, next] = [first, nextQuery].map((part) => understand(part, time, names));
    if (request && !request.unknownWords && !next?.unknownWords)
      return { correctedQuery: first, ...request, query: text, nextQuery };
  }
  for (const [first, nextQuery] of splitObjects(interpretation.sentence)) {
    const [request, next] = [first, nextQuery].map((part) => understand(part, time, names));
    const isKnown = request && /^(?:Call|Send|Update)/.test(String(intentOf(request)));
    if (isKnown && next && intentOf(request) === intentOf(next))
      return { correctedQuery: first, ...request, query: text, nextQuery };
  }
  const [change = '', reason = ''] = splitReason(interpretation.sentence) ?? [];
  const isChange = (part: string) => intentOf(understand(part, time, names)) === 'Update Sales Records';
  if (change && isChange(change)) {
    const nextQuery = isChange(reason) ? reason : `add a note: ${reason}`;
    return { correctedQuery: change, ...understand(change, time, names), query: text, nextQuery };
  }
  const { lastFailure } = interpretation.sentence;
  const comment = readComment(interpretation.sentence);
  const correctedQuery = addOmittedWords(interpretation.sentence) ?? comment.note;
  // These phrases don't show which word is unknown.
  interpretation.sentence.lastFailure = lastFailure;
  if (correctedQuery !== undefined) {
    const analysis = understand(correctedQuery, time, names);
    if (!analysis.unknownWords) return { correctedQuery, ...analysis, query: text };
  }
  const unknownWords = [findUnknownWords(interpretation.sentence)];
  // After a refusal, "him" can mean a person in that sentence, unless it has a "him", too.
  const mentions = findMentions(interpretation.sentence, 0, words.length);
  const people = mentions
    .flatMap(({ slot, value }) => (slot === 'parent' ? [(value as Name).text] : []))
    // "The quality manager" works for the customer whom the conversation is about.
    .filter((name) => !name.startsWith('the '));
  // "They're in Mallow" is still about the same customer, but in "Gerard called, he wants a quote", he is Gerard.
  const beforeNames = words.slice(0, mentions[0]?.from);
  const hasPronoun =
    people.length < mentions.length || beforeNames.some(({ text: word }) => /^(?:he|she|they)$/.test(word));
  // After "a meeting with her and Eoin", "her" is still the same person, but after "her boss is Eoin", "him" is Eoin.
  const isWithOther = mentions.some(({ slot, to }) => slot === 'pronoun' && words[to]?.text === 'and');
  const namesPerson = mentions.some(
    ({ slot, value }) => slot === 'parent' && !(value as Name).resources.includes('accounts'),
  );
  const isAboutSame = hasPronoun && (isWithOther || !namesPerson);
  // After "ask him about the survey", "him" is still the same person, but not after "his boss is Bartholomew".
  const isPerson = ({ text: word }: Word, at: number) =>
    /^(?:he|him|she)$/.test(word) || interpretation.sentence.read('her', at).length > 0;
  const canBeOther = ({ text: word, from }: Word, at: number) =>
    (/^(?:her|his|their|them|they)$/.test(word) && interpretation.sentence.read('her', at).length === 0) ||
    (at > 0 &&
      word !== 'i' &&
      !knownWords.has(word) &&
      /^\p{Lu}/u.test(text.slice(from)) &&
      // A place, as in "in Cork"
      words[at - 1]?.text !== 'in' &&
      interpretation.sentence.read('days', at).length === 0);
  // "Book it for then" has no word that could be a name, nor has "what's the weather like in Cork", where only a place
  // has a capital letter.
  const hasCapitals = words.slice(1).some(({ text: word, from }) => word !== 'i' && /^\p{Lu}/u.test(text.slice(from)));
  const isWithoutNames = words.every(
    ({ text: word }, at) => /\d|^why$/.test(word) || knownWords.has(word) || (hasCapitals && at > 0),
  );
  const isAboutPerson =
    people.length === 0 &&
    !words.some(canBeOther) &&
    (words.some(isPerson) || (isWithoutNames && !words.some(({ text: word }) => personWords.test(word))));
  // "Who's organizing the sales meeting" names an appointment, but "is the site visit confirmed" only its type.
  const isTopic = ({ end, found }: Reading, at: number) =>
    end > at + 1 &&
    found.every(({ value }) => !(value as Name).resources.some((type) => type === 'accounts' || type === 'contacts'));
  const allTopics = words.flatMap((_, at) => {
    const { sentence } = interpretation;
    const isType = [...sentence.read('type', at), ...sentence.read('anyValue', at)].some(({ end }) => end > at + 1);
    const [topic] = isType ? [] : sentence.read('wholeName', at).filter((reading) => isTopic(reading, at));
    return topic?.found ?? [];
  });
  const isInTopic = (each: Found) =>
    allTopics.some((topic) => topic !== each && topic.from <= each.from && each.to <= topic.to);
  // In "did I confirm the reference visit", the task has the longer name.
  const topicNames = allTopics.filter((topic) => !isInTopic(topic)).map(({ value }) => value as Name);
  const topics = topicNames.map((name) => name.text);
  // Nor does "only the open ones" mean the list before, if the user has asked for records of another type.
  const typeWords = words.flatMap((_, at) => interpretation.sentence.read('type', at).flatMap(({ found }) => found));
  // "I'll do it the day before the visit" is still about the same task.
  const objectAt = words.findIndex(({ text: word }) => word === 'it');
  const isAside = (type: Found) => objectAt >= 0 && objectAt < type.from;
  const types = [
    ...typeWords.filter((type) => !isInTopic(type) && !isAside(type)).map(({ value }) => String(value)),
    ...topicNames.flatMap(({ resources }) => resources),
  ];
  const entityMatches: JsonObject = {
    ...(types.length > 0 && { VK_StandardObjects: types }),
    ...(people.length + topics.length > 0 && { VK_RecordName: [...people, ...topics] }),
    // "What did we say last time" isn't the subject of a new task.
    ...(isQuestion(text) && { VK_RequestType: [text] }),
    ...(isAboutSame && { VK_Pronouns: ['SingularPronouns'] }),
  };
  const namedDay = findNamedDay(interpretation.sentence);
  const saysValue = !isQuestion(text) && words.some((_, at) => readValue(interpretation.sentence, at).length > 0);
  const isBooking = readBooking(interpretation.sentence, 0).length > 0;
  return {
    query: text,
    unknownWords,
    isAboutPerson,
    ...(namedDay && { namedDay }),
    ...(saysValue && { saysValue }),
    ...(isBooking && { isBooking }),
    ...understandReadings(comment, context),
    entityMatches,
    fullEntityMatches: {},
  };
}
