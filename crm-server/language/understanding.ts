import type { JsonObject } from '../route.ts';
import { readCreation } from './addedInstructions.ts';
import { checkPhoneNumber, takeRestOfValue, takeText } from './entities/changes.ts';
import { EntityFinder, type EntityMatch, replyIntent } from './entities/entityFinder.ts';
import { takeMomentsAndAmounts } from './entities/moments.ts';
import { takeNames, takeWholeTexts } from './entities/names.ts';
import { isReversed, setUnusedWordsAside, takeLimits, takeMeals, takeOrdinaryWords } from './entities/otherWords.ts';
import { findOwnText } from './entities/ownText.ts';
import { takeFieldsAndFilters, takeTypes } from './entities/records.ts';
import { findIntent } from './intents.ts';
import { answerWords } from './phrases/intentWords.ts';
import { findValues, wholeWords } from './phrases/words.ts';
import { isPlainQuestion, toPlainQuestion } from './plainQuestions.ts';
import { toPlainReply } from './plainReplies.ts';
import { toPlainRequest } from './plainRequests.ts';
import { findRequestAfterNews } from './requestsAfterNews.ts';
import { correctSpelling } from './spelling.ts';
import { lengthWords, type Span, UserTime } from './spokenTimes.ts';
import { pastVerbs } from './statements.ts';

/** An utterance, written as a plain request or question. */
interface PlainUtterance {
  readonly spoken: string;
  readonly written: string;
  /** Undefined for most questions. */
  readonly intent: string | undefined;
  /** Instructions for a new record that the service doesn't know. */
  readonly omittedWords?: readonly string[];
}

const intentOf = (written: string) => findIntent(correctSpelling(written).text.trim().toLowerCase());

const createIntent = 'Create Sales Records';
const isCreation = (written: string) => intentOf(written) === createIntent;

const customerName = "(?:\\p{Lu}[\\p{L}’'&-]* )+\\p{Lu}[\\p{L}’'&-]*";
/**
 * Matches news such as "Una Power left the company", which users can only want to note. Names that the CRM knows have
 * capitals.
 */
const newsOfCustomer = new RegExp(
  `^(${customerName}) (?:(?:just|now|also|still|never|always|only) )*(?:(?:isn|aren|doesn|don|won|can|hasn|haven)['’]?t|is|are|was|were|has|have|will|can(?:not)?|${pastVerbs}) (?!.*\\b(?:what|which|who|when|where|how)\\b)[^?]+$`,
  'u',
);
/** The same with a first name. */
const newsOfPerson =
  /^(?!(?:Every|No|Some|Any)(?:one|body)|They|He|She|We|I|It|Who|All)(\p{Lu}[\p{L}’'-]+) (?:has |have |just |has just )?(?:left|retired|resigned|quit|moved|died)(?!\p{L})[^?]*$/u;
/** The same for other verbs. They could also be the plural of a noun, as in "Tralee Cider deals". */
const habitOfCustomer = new RegExp(`^(${customerName}) (?!says?\\b)\\p{Ll}+s [^?]+$`, 'u');

function toPlainUtterance(spoken: string): PlainUtterance {
  const creation = isPlainQuestion(spoken) ? undefined : readCreation(spoken, toPlainRequest, isCreation);
  if (creation) {
    const { request: written, omittedWords } = creation;
    return { spoken, written, intent: intentOf(written), omittedWords };
  }
  const request = toPlainRequest(spoken);
  const intent = intentOf(request);
  const isWriting = /^(?:Create|Update|Delete|Attach)/.test(intent ?? '');
  // Requests such as "ring the buyer in Tralee" aren't questions.
  const isRequest = isWriting ? !isPlainQuestion(spoken) : /^(?:Call|Send)/.test(intent ?? '');
  const written = isRequest ? request : toPlainQuestion(isWriting ? spoken : request);
  const plain = { spoken, written, intent: written === request ? intent : intentOf(written) };
  const isSearch = /^(?:Get|None)/.test(plain.intent ?? 'Get');
  const [, customer] =
    (isSearch && (newsOfCustomer.exec(spoken) ?? newsOfPerson.exec(spoken))) ||
    (plain.intent === 'None' && habitOfCustomer.exec(spoken)) ||
    [];
  return customer ? { spoken, written: `Add a note for ${customer}: ${spoken}`, intent: createIntent } : plain;
}

/** The last utterance, since callers first ask whether it's about the past. */
let last: PlainUtterance | undefined;

function readUtterance(spoken: string): PlainUtterance {
  if (last?.spoken !== spoken) last = toPlainUtterance(spoken);
  return last;
}

/** Matches questions about the past. */
const pastWords =
  /\b(?:did|was|were|had|last(?! (?:day of|one|meeting (?:on|today|tomorrow|this|next)|\w+day (?:of|in))\b)|(?<!\b(?:half|quarter|five|ten|twenty|\d+)(?: minutes)? )past|ago|since|visited|contacted|met|(?<!\b(?:am|are) (?:i|we) )back in|won(?!['’]t)|lost|sold|closed|completed|finished|created|added|entered)\b/;

/** Matches words in the past tense that only make a request sound polite. */
const politeBeginning = /\b(?:i|we) (?:was|were) (?:just )?(?:wondering|hoping|thinking|looking)\b/;

/** Matches short questions such as "and in November?", which continue the one before. */
const continuation =
  /^(?:(?:ok(?:ay)?|so|right|grand|yeah)[\s,]+)*(?:and|or|what about|how about|then)\b(?!.*\b(?:next|coming|will|do|is|are|am)\b)/;

/** Matches questions about the last list, as in "the one on Thursday". */
const listedOne =
  /^(?:(?:and|so|ok|no|but)[\s,]+)*(?:the|which|any|only|just|those|that|is|are)\b.*\b(?:ones?|them|those|that|any)\b|^(?:only|just)\b/;

export function continuesQuestion(query: string): boolean {
  const question = query.trim().toLowerCase();
  return continuation.test(question) || listedOne.test(question);
}

/**
 * Matches "which were over 100k in March" or "how many was it", which can also be about a period that is still to come.
 */
const resultQuestion =
  /^(?:(?:ok|and|so|right|well|then|back to \p{L}+)[\s,]+)*(?:(?:how many|which|what|how much)(?: ones?)?(?: of (?:them|those))? (?:was|were) (?:it|that|they|there|those|the|in|over|under|at|with|for|closing)\b)(?!.*\b(?:ago|last|yesterday)\b)/u;

/**
 * Whether an utterance is about the past. `wasPast` says whether the one before was, and `lastPeriod` is the period
 * that the user has asked about.
 */
export function isAboutPast(query: string, wasPast = false, lastPeriod?: Span): boolean {
  const { written, intent } = readUtterance(query);
  const utterance = correctSpelling(written).text.trim().toLowerCase();
  // "Move it to Friday, I was away" means the next Friday.
  if (intent === 'Update Sales Records') return false;
  if (lastPeriod && lastPeriod.startDate > Date.now() && resultQuestion.test(utterance)) return false;
  // In "remind me on Monday to ask what was agreed", Monday is still to come.
  const isCreating = intent === 'Create Sales Records';
  // "Met Una, she wants a quote, remind me on Monday" is about the next Monday.
  if (isCreating && findRequestAfterNews(utterance)) return false;
  const question = isCreating ? utterance.slice(0, findOwnText(utterance)[0]) : utterance;
  return (
    pastWords.test(question.replace(politeBeginning, '')) ||
    // Only their creation has a date.
    (!isCreating && /\b(?:(?:call|visit|e-?mail) reports|leads)\b(?!.*\bnext\b)/.test(question)) ||
    (wasPast && !isCreating && continuation.test(question))
  );
}

const answers = findValues(answerWords);
const length = wholeWords(lengthWords);

/**
 * Simulates a company's assistant service. Returns the intent of an utterance, and the records, fields, dates and names
 * in it. Only knows the English words in `phrases`, and takes the rest for names. With `isPast`, "November" is the last
 * one.
 */
export function understand(
  spokenQuery: string,
  time = new UserTime(new Date()),
  isPast = isAboutPast(spokenQuery),
): JsonObject {
  const { written, intent, omittedWords = [] } = readUtterance(spokenQuery);
  return {
    ...analyze(written, intent, time, isPast),
    ...(written !== spokenQuery && { spokenQuery }),
    ...(omittedWords.length > 0 && { omittedWords }),
    ...(!isPlainQuestion(spokenQuery) && { asReply: analyze(toPlainReply(spokenQuery), replyIntent, time, false) }),
  };
}

function analyze(written: string, intent: string | undefined, time: UserTime, isPast: boolean): JsonObject {
  const { text: query, toOriginal } = correctSpelling(written);
  const finder = new EntityFinder(query, intent);
  const isSearch = /^(?:Get|None)/.test(intent ?? 'Get');

  // The order counts: each step only sees the words that are left.
  finder.takeWords('Q_YesNo', answers);
  takeWholeTexts(finder);
  // The "two" in "make it two hours" is no time.
  if (finder.isReply) finder.take('STOPWORDS', length);
  const change = takeText(finder);
  takeMomentsAndAmounts(finder, time, isPast);
  takeRestOfValue(finder, change);
  finder.markValues();
  takeFieldsAndFilters(finder);
  checkPhoneNumber(finder);
  takeTypes(finder, isPast ? undefined : time);
  takeLimits(finder);
  takeOrdinaryWords(finder, isSearch);
  takeNames(finder);
  if (isSearch) setUnusedWordsAside(finder);
  if (finder.isChange) takeMeals(finder);

  const questionIntent = finder.has('VK_StandardFields') ? 'Get Fields' : 'Get Sales Records';
  const foundIntent = isSearch && isReversed(finder) ? 'None' : (intent ?? questionIntent);
  return toAnswer(written, foundIntent, finder.matches, toOriginal);
}

/** `toOriginal` converts the matches' positions to those in the query. */
function toAnswer(
  query: string,
  intent: string,
  matches: readonly EntityMatch[],
  toOriginal: (position: number) => number,
): JsonObject {
  const entities = [...new Set(matches.map(({ entity }) => entity))];
  const matchesOf = (entity: string) =>
    matches.filter((match) => match.entity === entity).sort((one, other) => one.from - other.from);
  const fullMatches = entities.map((entity) => [
    entity,
    matchesOf(entity).map(({ value, from, words }) => ({
      beginOffset: toOriginal(from),
      endOffset: toOriginal(from + words.length),
      entityName: entity,
      originalString: query.slice(toOriginal(from), toOriginal(from + words.length)),
      type: entity,
      value,
      primaryLanguageValue: value,
      canonicalName: typeof value === 'string' ? value : words,
    })),
  ]);
  return {
    query,
    entityMatches: Object.fromEntries(entities.map((entity) => [entity, matchesOf(entity).map(({ value }) => value)])),
    fullEntityMatches: Object.fromEntries(fullMatches),
    intentMatches: { summary: [{ score: 1, intent }] },
  };
}
