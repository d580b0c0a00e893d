import { compile } from './notation.ts';
import type { Sentence } from './sentence.ts';
import type { Word } from './words.ts';

const readWhereabouts = compile(
  '[{onDays}] [so] (i am|we are|i will be|we will be) [now|just|currently] ' +
    '(on (my|the) way to|(going|driving|heading|off) [over|down|up] to|at|in|near|outside) ({company}|{area}) [now|soon|{onDays}] ({comma} [and|so]|{question})',
);
const prepositions = ['at', 'in', 'of', 'to'];
const isThere = ({ text }: Word) => text === 'there' || text === 'here';

/**
 * Returns a question with the place and days that the user says before it, in several word orders: "who am I meeting at
 * Ballymore" for "I'm on my way to Ballymore, who am I meeting"
 */
export function addWhereabouts(sentence: Sentence): readonly (readonly Word[])[] {
  const { words } = sentence;
  return readWhereabouts(sentence, 0).flatMap(({ end, found }) => {
    const question = words.slice(end).filter((word) => !isThere(word));
    const wordsIn = (slots: RegExp) =>
      found.filter(({ slot }) => slots.test(slot)).flatMap(({ from, to }) => words.slice(from, to));
    const place = wordsIn(/^(?:company|town|county)$/);
    const [first] = place;
    if (!first || question.length === 0) return [];
    return prepositions.map((text) => [...question, { ...first, text }, ...place, ...wordsIn(/^(?:day|period)$/)]);
  });
}
