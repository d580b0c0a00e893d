import { compile, type Found, knownWords } from '../notation.ts';
import type { Sentence } from '../sentence.ts';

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
    if (name) found.push(...name.found.map((each) => ({ ...each, slot: 'parent' })));
    else if (exact) found.push(...exact.found);
    else if (pronoun) found.push({ slot: 'pronoun', value: undefined, from: at, to: pronoun.end });
    at = ((name ?? exact ?? pronoun)?.end ?? at + 1) - 1;
  }
  return found;
}
