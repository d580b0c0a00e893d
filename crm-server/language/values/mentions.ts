import { type Found, knownWords } from '../notation.ts';
import type { Sentence } from '../sentence.ts';

/** In lower case, only full names, first names and the first words of companies count: "ronan", "dunmore bakery" */
function isClearName(sentence: Sentence, at: number, end: number): boolean {
  const { contacts, accounts } = sentence.context.names.phrases;
  const name = `| ${sentence.wordsOf(at, end)} `;
  const isOrdinary = end === at + 1 && knownWords.has(sentence.words[at]?.text ?? '');
  const isTown = sentence.read('town', at).some((town) => town.end === end);
  return !isOrdinary && (contacts?.includes(name) || (end > at + 1 && !isTown && accounts?.includes(name))) === true;
}

/** Returns the people and companies in the user's own text. */
export function findMentions(sentence: Sentence, from: number, to: number): readonly Found[] {
  const found: Found[] = [];
  for (let at = from; at < to; at++) {
    const word = sentence.words[at]?.text ?? '';
    const isCapitalized = /^\p{Lu}/u.test(sentence.textOf(at, at + 1));
    const name = sentence
      .read('customer', at)
      .find((reading) => reading.end <= to && (isCapitalized || isClearName(sentence, at, reading.end)));
    // In "ask Gerard about his quote", the pronoun means Gerard.
    const pronoun = found.length === 0 && /^(?:him|her|them|his|their)$/.test(word);
    if (name) found.push(...name.found.map((each) => ({ ...each, slot: 'parent' })));
    else if (pronoun) found.push({ slot: 'pronoun', value: word, from: at, to: at + 1 });
    if (name) at = name.end - 1;
  }
  return found;
}
