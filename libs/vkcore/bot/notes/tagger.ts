/** The words of a sentence with their parts of speech. Rules change the tags in place. */
export class TaggedSentence {
  readonly taggedWords: { readonly token: string; tag: string }[] = [];

  addTaggedWord(token: string, tag: string): void {
    this.taggedWords.push({ token, tag });
  }
}

/** The possible parts of speech of each word, the most likely first. */
export class TaggerLexicon {
  #words: Map<string, readonly string[]>;
  #default: string | undefined;
  #capitalised: string | undefined;

  constructor(words: Readonly<Record<string, readonly string[]>> = {}, defaultCategory?: string, capitalised?: string) {
    this.#words = new Map(Object.entries(words));
    this.setDefaultCategories(defaultCategory, capitalised);
  }

  setDefaultCategories(defaultCategory: string | undefined, capitalised?: string): void {
    this.#default = defaultCategory;
    // The default is overwritten even with undefined, whereas the tag for capitalised words
    // changes only when one is given. A call with one argument therefore keeps the earlier
    // capitalised tag.
    if (capitalised !== undefined) this.#capitalised = capitalised;
  }

  /** Each line consists of a word and its tags. */
  parseLexicon(text: string): void {
    // The line "run VB NN" becomes the word "run" with the tags VB and NN. Blank lines are
    // dropped, and the last line wins for a repeated word. The result replaces the whole lexicon
    // instead of adding to it.
    const lines = text.split('\n').map((line) => line.trim().split(/\s+/));
    this.#words = new Map(lines.flatMap(([word, ...tags]) => (word ? [[word, tags] as const] : [])));
  }

  isExist(word: string): boolean {
    // Compares the exact spelling, unlike tagWord, which also tries lower case. With just "call"
    // in the lexicon, "Call" doesn't exist here, yet tagWord returns the tags of "call".
    return this.#words.has(word);
  }

  tagWord(word: string): readonly string[] {
    // A word that is listed without tags returns an empty array, not the default, so callers must
    // cope with a missing first tag.
    return this.#words.get(word) ?? this.#words.get(word.toLowerCase()) ?? [this.tagWordWithDefaults(word)];
  }

  tagWordWithDefaults(word: string): string {
    // Tests for A to Z only, so a word that begins with an accented capital gets the general
    // default. With the defaults NN and NNP, "Berlin" becomes NNP and "berlin" NN. Without any
    // defaults the tag is an empty string.
    return (/^[A-Z]/.test(word) ? this.#capitalised : undefined) ?? this.#default ?? '';
  }

  addWord(word: string, tags: readonly string[]): void {
    this.#words.set(word, tags);
  }

  size(): number {
    return this.#words.size;
  }

  prettyPrint(): string {
    return [...this.#words].map(([word, tags]) => `${word}\t${tags.map((tag) => `${tag}\t`).join('')}\n`).join('');
  }
}

type Condition = 'PREV-TAG' | 'NEXT-TAG' | 'PREV-WORD' | 'CURRENT-WORD';

/** "VB NN PREV-TAG DT" means that a verb after an article is a noun. */
export class TransformationRule {
  /**
   * Identity of the rule within a TaggerRuleSet. It's rebuilt from the parsed parts, so extra
   * spaces in the line don't make a different rule.
   */
  readonly key: string;
  readonly new_category: string;
  readonly #oldTag: string;
  readonly #condition: Condition | string;
  readonly #value: string;

  constructor(line: string) {
    const [oldTag = '', newTag = '', condition = '', value = ''] = line.trim().split(/\s+/);
    this.key = [oldTag, newTag, condition, value].join(' ');
    this.#oldTag = oldTag;
    this.new_category = newTag;
    this.#condition = condition;
    this.#value = value;
  }

  apply({ taggedWords }: TaggedSentence, position: number): void {
    const word = taggedWords[position];
    // For "to call" with the tags TO and NN, the rule "NN VB PREV-TAG TO" changes "call" to VB. A
    // position outside the sentence does nothing.
    if (word?.tag === this.#oldTag && this.#isConditionMet(taggedWords, position)) word.tag = this.new_category;
  }

  prettyPrint(): string {
    return this.key;
  }

  #isConditionMet(words: TaggedSentence['taggedWords'], position: number): boolean {
    switch (this.#condition) {
      case 'PREV-TAG':
        // Before the first word there is no tag, and undefined equals no value, so the rule
        // doesn't fire. The same holds for NEXT-TAG after the last word.
        return words[position - 1]?.tag === this.#value;
      case 'NEXT-TAG':
        return words[position + 1]?.tag === this.#value;
      case 'PREV-WORD':
        // The token is lowercased but the value isn't, so a rule must spell its word in lower
        // case.
        return words[position - 1]?.token.toLowerCase() === this.#value;
      case 'CURRENT-WORD':
        return words[position]?.token.toLowerCase() === this.#value;
      default:
        return false;
    }
  }
}

const tables: Readonly<Record<string, readonly string[]>> = {
  EN: [
    'VB NN PREV-TAG DT',
    'VB NN PREV-TAG JJ',
    'VB NN PREV-TAG PRP$',
    'NN VB PREV-TAG TO',
    'NN VB PREV-TAG MD',
    'NN VB PREV-TAG PRP',
    'IN TO CURRENT-WORD to',
  ],
  DU: [],
  CURRENT: ['NN VB PREV-TAG TO', 'VB NN PREV-TAG DT'],
};

export class TaggerRuleSet {
  readonly #rules = new Map<string, TransformationRule>();

  constructor(code = 'EN') {
    // An unknown code falls back to the EN rules. DU has an empty list, which isn't missing, so it
    // gives a set without rules.
    for (const line of tables[code] ?? tables.EN ?? []) this.addRule(new TransformationRule(line));
  }

  addRule(rule: TransformationRule): boolean {
    // A duplicate is refused and the first rule keeps its place. The order matters, because
    // getRules returns the rules in the order of insertion and the tagger applies them in that
    // order.
    const isNew = !this.#rules.has(rule.key);
    if (isNew) this.#rules.set(rule.key, rule);
    return isNew;
  }

  removeRule({ key }: TransformationRule): void {
    this.#rules.delete(key);
  }

  hasRule({ key }: TransformationRule): boolean {
    return this.#rules.has(key);
  }

  getRules(): TransformationRule[] {
    return [...this.#rules.values()];
  }

  nrRules(): number {
    return this.#rules.size;
  }

  prettyPrint(): string {
    return this.getRules()
      .map((rule) => `${rule.prettyPrint()}\n`)
      .join('');
  }
}

/** Tags words with the lexicon, then corrects the tags by the adjacent words. */
export class BrillTagger {
  constructor(
    readonly lexicon: TaggerLexicon,
    readonly currentRules: TaggerRuleSet,
    readonly conditionalRules: TaggerRuleSet,
  ) {}

  tag(words: readonly string[]): TaggedSentence {
    return this.applyRules(this.tagWithLexicon(words));
  }

  tagWithLexicon(words: readonly string[]): TaggedSentence {
    const sentence = new TaggedSentence();
    for (const word of words) sentence.addTaggedWord(word, this.lexicon.tagWord(word)[0] ?? '');
    return sentence;
  }

  /** The current rules can only set tags that the lexicon allows for the word. */
  applyRules(sentence: TaggedSentence): TaggedSentence {
    // Words are handled from left to right and tags change at once, so a corrected tag counts for
    // the later rules and for the next word.
    for (const [position, { token }] of sentence.taggedWords.entries()) {
      // Words without an exact entry skip this pass and are left to the second one.
      if (!this.lexicon.isExist(token)) continue;
      const allowed = this.lexicon.tagWord(token);
      for (const rule of this.currentRules.getRules()) {
        if (allowed.includes(rule.new_category)) rule.apply(sentence, position);
      }
    }
    // The second pass ignores what the lexicon allows. If "call" is listed with VB alone, "the
    // call" keeps VB in the first pass, and here "VB NN PREV-TAG DT" makes it NN. It runs on the
    // tags that the first pass has left.
    for (const position of sentence.taggedWords.keys()) {
      for (const rule of this.conditionalRules.getRules()) rule.apply(sentence, position);
    }
    return sentence;
  }
}
