import { Hook } from '../../runtime/hook.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { BrillTagger, TaggerLexicon, TaggerRuleSet } from './tagger.ts';

/** Provides the vocabulary of the tagger. It's loaded when the first note is analyzed. */
export interface VerbNounExtractionProvider {
  getLexicon(): Promise<Readonly<Record<string, readonly string[]>>>;
  /** Probability that a verb begins a relevant phrase, by verb. */
  getAvgModel(): Promise<Readonly<Record<string, number>>>;
}

export const verbNounProvider = new Hook<VerbNounExtractionProvider>({
  getLexicon: async () => ({}),
  getAvgModel: async () => ({}),
});

const abbreviationMap: Readonly<Record<string, string>> = { 'w/': 'with' };

const LONGEST_PHRASE = 7;

class Engine {
  tagger: BrillTagger | undefined;
  model: Readonly<Record<string, number>> = {};
}

const engine = () => Runtime.current.get(Engine);

const segmenter = new Intl.Segmenter('en', { granularity: 'word' });

function wordsOf(text: string): string[] {
  const spelledOut = text.replace(/\S+/g, (word) => abbreviationMap[word.toLowerCase()] ?? word);
  return [...segmenter.segment(spelledOut)].flatMap(({ segment, isWordLike }) => (isWordLike ? [segment] : []));
}

/** Finds phrases that consist of a verb, its object and the words between them, such as "send the new quote". */
function findPhrases(text: string, tagger: BrillTagger, model: Readonly<Record<string, number>>): string[] {
  const { taggedWords } = tagger.tag(wordsOf(text));
  const phrases: string[] = [];
  for (let from = 0; from < taggedWords.length; from++) {
    const first = taggedWords[from];
    if (!first?.tag.startsWith('VB') || (model[first.token.toLowerCase()] ?? 1) <= 0) continue;
    let to = from + 1;
    let lastNoun = from;
    while (to < taggedWords.length && to - from < LONGEST_PHRASE) {
      const tag = taggedWords[to]?.tag ?? '';
      if (tag.startsWith('NN')) lastNoun = to;
      else if (!['DT', 'JJ', 'PRP$', 'IN', 'CD', 'TO'].includes(tag)) break;
      to++;
    }
    if (lastNoun === from) continue;
    phrases.push(
      taggedWords
        .slice(from, lastNoun + 1)
        .map(({ token }) => token)
        .join(' '),
    );
    from = lastNoun;
  }
  return phrases;
}

/** Finds tasks in a text, such as "call the customer" or "send the quote". */
export const VerbNounExtraction = {
  /** Null until `init` has finished. */
  extractSubject(text: string): string[] | null {
    const { tagger, model } = engine();
    return tagger ? findPhrases(text, tagger, model) : null;
  },

  async init(): Promise<void> {
    const provider = verbNounProvider.current;
    const lexicon = await provider.getLexicon();
    const model = await provider.getAvgModel();
    const words = new TaggerLexicon(lexicon, 'NN', 'NNP');
    Object.assign(engine(), {
      tagger: new BrillTagger(words, new TaggerRuleSet('CURRENT'), new TaggerRuleSet('EN')),
      model,
    });
  },
} as const;
