import { KeywordsProvider } from '../offline/keywordsProvider.ts';
import { Runtime } from '../runtime/runtime.ts';
import { findMostSimilar } from './likeness.ts';
import { Trie } from './trie.ts';

/**
 * Known titles that have only this many first letters in common with the text are ignored, because too many titles
 * begin alike.
 */
const ignoredLength = 2;
/** Minimum similarity. Tolerates a misread letter or two, and a region after the title. */
const minSimilarity = 0.75;

/** Recognizes job titles. */
export class JobTitleMatcher {
  static getInstance(): JobTitleMatcher {
    return Runtime.current.get(JobTitleMatcher);
  }

  /** Returns the known title that the text on a photo is most similar to. Empty if none is similar enough. */
  async findExactMatch(field: string, text: string): Promise<string> {
    const keywords = await (await KeywordsProvider.getInstance()).getKeywordsForTitle(field);
    const knownTitles = new Trie();
    for (const keyword of keywords) knownTitles.insertWord(keyword);
    const originalSpellings = new Map(
      knownTitles.getMatchingWords(text, ignoredLength).map((word) => [word.toLowerCase(), word]),
    );
    const best = findMostSimilar(text.toLowerCase(), originalSpellings.keys());
    return (best && best.rating >= minSimilarity && originalSpellings.get(best.text)) || '';
  }
}
