import { KeywordsProvider } from '../offline/keywordsProvider.ts';
import { Runtime } from '../runtime/runtime.ts';
import { findMostSimilar } from './likeness.ts';
import { Trie } from './trie.ts';

/** A match needs more letters than this, because too many titles have the same beginning. */
const minimumLength = 2;
/** Minimum similarity. Tolerates a misread letter or two, and a region after the title. */
const minSimilarity = 0.75;

/** Recognizes job titles. */
export class JobTitleMatcher {
  static getInstance(): JobTitleMatcher {
    return Runtime.current.get(JobTitleMatcher);
  }

  /** Returns the known text that a photographed one stands for. Empty if none is similar enough. */
  async findExactMatch(field: string, text: string): Promise<string> {
    const keywords = await (await KeywordsProvider.getInstance()).getKeywordsForTitle(field);
    const known = new Trie();
    for (const keyword of keywords) known.insertWord(keyword);
    const spellings = new Map(known.getMatchingWords(text, minimumLength).map((word) => [word.toLowerCase(), word]));
    const best = findMostSimilar(text.toLowerCase(), spellings.keys());
    return (best && best.rating >= minSimilarity && spellings.get(best.text)) || '';
  }
}
