import { contextWords, intentWords, politeWords, unsupportedRequests } from './phrases/intentWords.ts';
import { Sentence } from './phrases/sentence.ts';
import { findValues, findWords, type WordFinders } from './phrases/words.ts';
import { isPlainQuestion } from './plainQuestions.ts';
import { remarkPattern, statementPattern } from './statements.ts';

const polite = findWords(...politeWords);
const requests = findValues(intentWords);
const questions = findValues(contextWords);
const unsupported = findWords(...unsupportedRequests);

/** Intents that create or change something. */
const writingIntents = /^(?:Create|Update|Delete|Attach)/;

/** Matches a condition or a moment at which to call. The assistant must not dial at once then. */
const laterCall = findWords('(later|unless|if|when|once|after|before|not|never|{exactDay}|{exactTime}|in {length})');

/** "Can you please call Una" begins with two phrases of polite words. */
function withoutPoliteWords(text: string): string {
  const first = polite(text).find(({ from }) => !/\p{L}/u.test(text.slice(0, from)));
  return first ? withoutPoliteWords(text.slice(first.from + first.words.length)) : text;
}

const findName = (text: string, table: WordFinders, isAllowed = (_name: string) => true) =>
  table.find(([name, find]) => find(text).length > 0 && isAllowed(name))?.[0];

/** Returns the name of what the user wants. Undefined for most questions. */
export function findIntent(utterance: string): string | undefined {
  const text = withoutPoliteWords(new Sentence(utterance).text);
  const request = findName(text, requests, (name) => !writingIntents.test(name) || !isPlainQuestion(utterance));
  const [condition = ''] = text.split(/\b(?:about|re|regarding|to|that)\b/);
  if (request === 'Call' && laterCall(condition).length > 0) return 'None';
  if (request && request !== 'nothing') return request;
  if (unsupported(text).length > 0) return 'Delete Sales Records';
  if (statementPattern.test(utterance) || remarkPattern.test(utterance)) return 'None';
  const question = findName(text, questions);
  return question === 'nothing' ? undefined : question;
}
