import { createReader } from './phrases/phrases.ts';
import { questionForms, questions } from './phrases/questions.ts';
import { Sentence } from './phrases/sentence.ts';
import { withPercentages } from './spokenAmounts.ts';
import { towns } from './towns.ts';

const readForm = createReader(questionForms);
const readQuestion = createReader(questions);

function toUsualForm(text: string): string {
  const usual = readForm(new Sentence(text));
  return usual === undefined || usual === text ? text : toUsualForm(usual);
}

const places = new RegExp(
  `(?<![\\p{L}’'-])(?:${towns}|cork|kerry|clare|limerick|tipperary|galway|mayo|wexford|waterford|kilkenny)(?= (?:\\p{Ll}+ ){0,3}(?:accounts|companies|customers|clients|prospects|contacts|deals|opportunities|leads|tasks|appointments|meetings|visits)(?!\\p{L}))`,
  'gu',
);
/** Capitalizes the places in "bandon leads", which speech recognition writes like other words. */
const withPlaces = (text: string): string =>
  text.replace(places, (name) => name.replace(/(?<!\p{L})\p{L}/gu, (letter) => letter.toUpperCase()));

const jobs =
  '(?:(?:plant|production|quality|maintenance|warehouse|purchasing|finance|operations|logistics|sales|engineering|bakery|mill|general|managing) )?(?:managers|buyers|directors|engineers|supervisors)|heads of \\p{Ll}+';
const jobsInList = new RegExp(`(?<!\\p{L})(?:(?:all|the|my|our) )*(${jobs})(?!\\p{L})`, 'iu');
const otherSubject =
  /^(?:(?:and|but|no|so|ok)[\s,]+)*(?:only|just|which|who|how many) (?:(?:of|are|is|the|ones?|them|those|these|there)\b|$)|^(?:and|what about|how about) (?:the )?\p{L}+(?: \p{L}+)?[\s?.!]*$|\b(?:contacts?|people|accounts?|customers?|clients?|companies|prospects?|deals?|opportunit(?:y|ies)|leads?|tasks?|appointments?|meetings?|visits?|reports?|from the|from)\b/iu;

/** Writes "how many buyers are in Cork" as "how many contacts who are buyer are in Cork". */
const withContactsOfJob = (text: string): string =>
  otherSubject.test(text)
    ? text
    : text.replace(jobsInList, (_, names: string) => `contacts who are ${names.replace(/s(?= of |$)/, '')}`);

/** Begins questions such as "what's outstanding for Tralee Cider" with a type. Returns all others unchanged. */
export function toPlainQuestion(written: string): string {
  const text = toUsualForm(
    withPercentages(
      written.replace(
        /^\s*(?:(?:none|nothing)(?:\s*[?!.,]\s*(?=\p{L})|\s+(?=(?:in|at|for|with|from|over|under) )))?/iu,
        '',
      ),
    ),
  ).replace(
    /(?<=\b(?:deals|opportunities|leads|tasks|visits|meetings|appointments|have we|have i) (?:for|with|to|at|from|in) )creameries\b/i,
    'dairies',
  );
  // "Only the buyers" means those with the job title "Buyer".
  return withPlaces(withContactsOfJob(readQuestion(new Sentence(text)) ?? text)).replace(
    /(?<=\b(?:only|just|are|who|any|them) (?:the )?(?:\p{L}+ )?)(manager|buyer|director|engineer|supervisor)s\b/iu,
    '$1',
  );
}

const somebody = '(?:i|we|he|she|they|there|(?:any|some|every)(?:one|body|thing)|nobody|no one|any)';
/** Matches the subject of a question without a question word. "Did the visit" and "do it" aren't questions. */
const asked = [
  `(?:did|does|has|had|was|were|are|is|do|have|should|shall|must|will|need|am)(?:n['’]?t)? ${somebody}`,
  "(?:did|has|have|are|do|were)(?:n['’]?t)? you",
  "(?:does|has|is|was|will)(?:n['’]?t)? (?:the|my|our|his|her|their|that|this|it)",
  "(?:did|does|has|had)(?:n['’]?t)? (?!(?:an?|the|my|our|it|that|this|to|one|two|some|lunch|breakfast|dinner|coffee|tea|good|great)\\b)\\p{L}+",
].join('|');
const plainQuestion = new RegExp(
  `^(?:(?:and|so|ok|but)[\\s,]+)*(?:how (?:many|much|often|long)|which|who|whose|where|when|why|what(?! about\\b)(?:['’]?s)?|${asked})(?!\\p{L})[^,.;:–]*$`,
  'iu',
);
/**
 * Matches polite requests such as "is it possible to add a task", and what the user reports, as in "did Ballymore
 * today, log it".
 */
const requestInQuestion =
  /\b(?:is|would) it (?:be )?(?:ok(?:ay)?|possible|alright|fine)\b|\bany chance\b|\byou (?:able|mind|please)\b|\b(?:log|note|add|put|write|save) (?:it|that|this)(?=[\s.!?]*$| (?:as|in|down|up|to|please)\b)|\bremind me\b(?! (?:what|which|who|where|how|when)\b)/i;

/** Matches the words for a list, as in "accounts with more than one open deal". */
const plainList =
  /^(?:(?:and|so|ok)[\s,]+)*(?:(?:show|give|list|find|get)(?: me)? )?(?:(?:all|any|only|the|my|our) )*(?:\p{L}+ )?(?:accounts|customers|clients|companies|prospects|contacts|deals|opportunities|leads|tasks) (?:with|without|that|who|which|in|around|near|over|under|for)\b[^,.;:–]*$/iu;

/**
 * Whether an utterance only asks something. Such questions never create or change records, whatever verbs they contain.
 */
export const isPlainQuestion = (text: string): boolean =>
  (plainQuestion.test(text.trim()) || plainList.test(text.trim())) && !requestInQuestion.test(text);

const questionStart = "(?:what|when|who|where|which|how)(?:['’]?s|['’]?re)?";
const twoQuestions = new RegExp(
  `^((?:(?:and|so|ok)[\\s,]+)*(?:${questionStart}|is there|are there|any|do (?:i|we)|have (?:i|we))\\b[^?]{6,}?)[\\s,?]+and (?:also )?(?=${questionStart}\\b)(?!.*\\b(?:worth|altogether|total)\\b)([^?]+\\??)[\\s.!]*$`,
  'iu',
);

/**
 * Matches "I have Gerard on the phone what's his credit limit", where the first part says whom the question is about.
 */
const personAndQuestion =
  /^(?:i(?:['’]?m| am) (?:here |now )?with|i(?:['’]?ve| have)(?: got)?|i(?:['’]?m| am) (?:on the phone|talking|speaking) (?:with|to)) (?!(?:an?|the|my|no|any|\d)\b)(\p{L}[\p{L}’'-]*(?: \p{L}[\p{L}’'-]*)??)(?: (?:on the (?:phone|line)|here|now|beside me))*[\s,.;–-]+((?:what|when|who|where|which|how|any|do we|have we|is there)(?:['’]?s)?\b(?=.*\b(?:his|her|their|he|she|they|him|them|we)\b).+)$/iu;

/** Matches "who works with Gerard Hanley" and "Gerard Hanley's colleagues". */
const colleaguesOf =
  /^(?:who(?: else)? works (?:at|in|for) (?!(?:my|our|his|her|their)\b)([^?,]{3,40}?)['’]?s (?:company|firm|place)|who(?: else)? works (?:with|alongside) (?!(?:me|us|him|her|them|it)\b)([^?,]{3,40}?)|(?:(?:who are|show(?: me)?|list|find) )?(?!(?:my|our|his|her|their)\b)([^?,]{3,40}?)['’]?s (?:colleagues|co-?workers))[\s?.!]*$/iu;

/**
 * Separates questions such as "where's the sales meeting and when does it end". Each gets an answer of its own.
 * Somebody's colleagues are the other contacts of their company, so the conversation has to find that person first. For
 * an unknown person, the second answer would be about an earlier one.
 */
export function splitQuestions(text: string, isContact: (name: string) => boolean): readonly string[] {
  const person = colleaguesOf.exec(text.trim())?.slice(1).find(Boolean);
  if (person && isContact(person)) return [`who is ${person}`, 'who works there'];
  const [, name, question = ''] = personAndQuestion.exec(text.trim()) ?? [];
  if (name && isContact(name))
    return [
      `who is ${name}`,
      /\b(?:his|her|their|he|she|they|him|them)\b/i.test(question) ? question : `${question} with them`,
    ];
  const [, first, second] = twoQuestions.exec(text.trim()) ?? [];
  return first && second ? [first, `and ${second}`] : [text];
}
