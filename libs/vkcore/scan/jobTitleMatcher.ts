import { KeywordsProvider } from '../offline/keywordsProvider.ts';
import { Runtime } from '../runtime/runtime.ts';
import { findMostAlike } from './likeness.ts';
import { Trie } from './trie.ts';

/** Fewer letters begin too many titles. */
const minimumLength = 2;
/** Leaves room for a letter or two that were misread, and for a region behind the title. */
const enough = 0.75;

/** Knows what people are called at their work. */
export class JobTitleMatcher {
  static getInstance(): JobTitleMatcher {
    return Runtime.current.get(JobTitleMatcher);
  }

  /** The known text that a photographed one stands for, or an empty one. */
  async findExactMatch(field: string, text: string): Promise<string> {
    const keywords = await (await KeywordsProvider.getInstance()).getKeywordsForTitle(field);
    const known = new Trie();
    for (const keyword of keywords) known.insertWord(keyword);
    const spellings = new Map(known.getMatchingWords(text, minimumLength).map((word) => [word.toLowerCase(), word]));
    const best = findMostAlike(text.toLowerCase(), spellings.keys());
    return (best && best.rating >= enough && spellings.get(best.text)) || '';
  }
}
