import { compile, type Found, knownWords } from '../notation.ts';
import type { Sentence } from '../sentence.ts';
import { joiningWords } from './newNames.ts';
import { dueDetail } from './textLimits.ts';

/** In lower case, only full names, first names and the first words of companies count: "ronan", "dunmore bakery" */
function isClearName(sentence: Sentence, at: number, end: number): boolean {
  const { contacts } = sentence.context.names.phrases;
  const name = `| ${sentence.wordsOf(at, end)} `;
  const isOrdinary = end === at + 1 && knownWords.has(sentence.words[at]?.text ?? '');
  const isCompany = sentence.read('companyStart', at).some((start) => start.end === end);
  return !isOrdinary && (isCompany || contacts?.includes(name) === true);
}

/** Words for the record or person that the conversation is about. */
const reference = compile(
  'him|her|them|his|their|it|the (contact|customer|client)|(call|try|ring|phone|email|text|ask|follow up|check) again',
);
/** In "ask if she has the quote", but not in "she wants a quote", which is a whole report. */
const subject = compile('he|she|they');
/** "This lead", "the second one", but not "order number 5" */
const exactReference = compile('{thisRecord}|{position=ordinalOne}');

/** Whether a word is a name that the CRM doesn't know, and no abbreviation, town or day. */
const isUnknownName = (sentence: Sentence, at: number): boolean =>
  at < sentence.words.length &&
  /^\p{Lu}.*\p{Ll}/u.test(sentence.textOf(at, at + 1)) &&
  !knownWords.has(sentence.words[at]?.text ?? '') &&
  dueDetail(sentence, at).length === 0 &&
  ['customer', 'town', 'county'].every((slot) => sentence.read(slot, at).length === 0);

/** Whether a word is only the last name of contacts. */
function isSurname(sentence: Sentence, at: number): boolean {
  const { contacts = '' } = sentence.context.names.phrases;
  const { text = '' } = sentence.words[at] ?? {};
  return contacts.includes(` ${text} |`) && !contacts.includes(`| ${text} `);
}

const readCall = compile('call|phone|ring|meet|visit|see');
const readNext = compile('{end}|about|at|in|on|for|from|to|and');

/**
 * Whether a name is a part of one that the CRM doesn't know: "Gerard Murphy", "Sean Kerrigan", "Kerrigan Motors", "a
 * Silva coffee machine"
 */
function isPartOfUnknownName(sentence: Sentence, from: number, at: number, end: number): boolean {
  const { words } = sentence;
  const isFirstName = end === at + 1 && sentence.read('person', at).length > 0 && !isSurname(sentence, at);
  // In lower case, "murphy" can only be a name in "call gerard murphy tomorrow".
  const isSpokenName =
    readCall(sentence, at - 1).length > 0 &&
    end < words.length &&
    ![knownWords, joiningWords].some((known) => known.has(words[end]?.text ?? '')) &&
    sentence.read('customer', end).length === 0 &&
    dueDetail(sentence, end).length === 0 &&
    [readNext, dueDetail].some((read) => read(sentence, end + 1).length > 0);
  const isBeforeOther =
    !sentence.followsComma(end) &&
    (isUnknownName(sentence, end) || (isFirstName && (isSurname(sentence, end) || isSpokenName)));
  // The first word of a text can have a capital letter, too.
  const isAfterOther = at - 1 > from && !sentence.followsComma(at) && isUnknownName(sentence, at - 1);
  const isThing = /^an?$/.test(words[at - 1]?.text ?? '') && sentence.read('company', at).length === 0;
  return isBeforeOther || isAfterOther || isThing;
}

/** Returns the people and companies in the user's own text. */
export function findMentions(sentence: Sentence, from: number, to: number): readonly Found[] {
  const found: Found[] = [];
  const hasCapital = (at: number) => /^\p{Lu}/u.test(sentence.textOf(at, at + 1));
  for (let at = from; at < to; at++) {
    // "Foods" alone isn't the name in "Bantry Bay Foods", which is unknown.
    const isCapitalized = hasCapital(at) && !(at > from && hasCapital(at - 1));
    // "Call eimear at midleton"
    const followsPerson = found.at(-1)?.to === at - 1 && /^(?:at|from)$/.test(sentence.words[at - 1]?.text ?? '');
    const name = [
      ...sentence.read('role', at),
      ...sentence
        .read('customer', at)
        .filter(({ end }) => isCapitalized || followsPerson || isClearName(sentence, at, end)),
    ].find(({ end }) => end <= to);
    const exact = exactReference(sentence, at).find(({ end }) => end <= to);
    // In "ask Gerard about his quote", the pronoun means Gerard. But "send it to him" has two.
    const isObject = at > from && /^(?:(?:that|this)(?: up| out| off)?|there)$/.test(sentence.wordsOf(at, to));
    const isClause = /^(?:if|whether|how|when|where|why|what)$/.test(sentence.words[at - 1]?.text ?? '');
    const references = isObject
      ? [{ end: at + 1 }]
      : [reference, ...(isClause ? [subject] : [])].flatMap((read) => read(sentence, at));
    const pronoun = found.every(({ slot }) => slot === 'pronoun') ? references.find(({ end }) => end <= to) : undefined;
    if (name && isPartOfUnknownName(sentence, from, at, name.end)) {
      at = name.end;
      continue;
    }
    if (name) found.push(...name.found.map((each) => ({ ...each, slot: 'parent' })));
    else if (exact) found.push(...exact.found);
    else if (pronoun) found.push({ slot: 'pronoun', value: undefined, from: at, to: pronoun.end });
    at = ((name ?? exact ?? pronoun)?.end ?? at + 1) - 1;
  }
  return found;
}
