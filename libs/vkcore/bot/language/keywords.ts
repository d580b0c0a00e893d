/*
 * Reduces an utterance to the words that probably name a record. The text is split into tokens,
 * neighbouring words that aren't stopwords are joined into candidates, and only the candidate
 * nearest to the word for the object type is kept. Special character sequences inside the tokens
 * carry this state between the steps and are replaced by spaces at the end. Counts of learned
 * stopwords, kept in a document store, remove further words from the candidates.
 */
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { isObject } from '../../runtime/isObject.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import { collapse } from './phrases.ts';

/** Marks the words for the object type in an utterance. */
const RESOURCE_MARK = '##@';
/** Follows each word of a candidate. */
const SEPARATOR = '&!@';
const KEY = 'stopwords';

type Counts = Record<string, number>;

/** Returns learned stopwords: words that never named anything, and how often the user has said them. */
async function readLearnedStopwords(): Promise<Counts> {
  const storedCounts = await (await DocumentStoreRegistry.getStopwordsStore())?.findByKey(KEY);
  // Entries that aren't numbers are dropped, since the counts are added to and compared with a
  // threshold.
  const isCount = (entry: [string, unknown]): entry is [string, number] => typeof entry[1] === 'number';
  return isObject(storedCounts) ? Object.fromEntries(Object.entries(storedCounts).filter(isCount)) : {};
}

/**
 * The store holds one record with all counts, so they are read first and written back as a whole.
 * A word that occurs twice in the list is counted twice. Errors are logged and not passed on, so
 * the caller can't tell whether the counts were saved.
 */
export async function updateStopwordsStore(words: readonly string[]): Promise<void> {
  try {
    const counts = await readLearnedStopwords();
    for (const word of words) counts[word] = (counts[word] ?? 0) + 1;
    await (await DocumentStoreRegistry.getStopwordsStore())?.upsert(KEY, null, counts);
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    VKCoreLogger.getLogger().error(`Error trying to update keywords to store ${reason}`);
  }
}

const isStopword = (word: string, stopwords: readonly string[]) =>
  stopwords.some((stop) => stop.toLowerCase() === word.toLowerCase());

/**
 * Joins adjacent words that aren't stopwords into one candidate for the keyword. The name of a saved search is always
 * part of a candidate, whatever words it contains.
 */
function combinePossibleKeywords(
  tokens: readonly string[],
  stopwords: readonly string[],
  savedSearches: readonly string[],
): string[] {
  const savedSearchNames = savedSearches.map((name) => name.toLowerCase().split(/\s+/));
  const combined: string[] = [];
  let candidateWords: string[] = [];
  const endCandidate = () => {
    // The trailing separator marks even a single word as a candidate: "acme" becomes "acme&!@".
    if (candidateWords.length > 0) combined.push(candidateWords.join(SEPARATOR) + SEPARATOR);
    candidateWords = [];
  };
  for (let position = 0; position < tokens.length; position++) {
    const token = tokens[position] ?? '';
    // Names are tried before stopwords, so "my open deals" stays whole even if "my" is a stopword.
    const name = savedSearchNames.find((words) =>
      words.every((word, index) => tokens[position + index]?.toLowerCase() === word),
    );
    if (name) {
      candidateWords.push(...tokens.slice(position, position + name.length));
      // The loop's own increment skips the last word: a name of three words at position 2 sets
      // this to 4, and the loop goes on at 5.
      position += name.length - 1;
    } else if (token.includes(RESOURCE_MARK) || isStopword(token, stopwords)) {
      endCandidate();
      combined.push(token);
    } else candidateWords.push(token);
  }
  // Without this, a candidate at the end of the utterance would be lost.
  endCandidate();
  return combined;
}

const isPossibleKeyword = (token: string) => token.endsWith(SEPARATOR);

/** Keeps only the candidate closest to the word for the object type. If two are equally close, keeps the longer one. */
export async function findMostLikelyKeyword(
  tokens: readonly string[],
  resourceToken: string | undefined,
  separator = SEPARATOR,
  marker = RESOURCE_MARK,
  threshold = 1,
): Promise<readonly string[]> {
  // Without a word for the object type there is no distance to measure, so all candidates stay.
  if (!resourceToken || resourceToken === marker) return tokens;
  // If the store can't be read, the search goes on without learned stopwords.
  const counts = await readLearnedStopwords().catch((): Counts => ({}));
  // This is -1 if the token isn't found. The distances then grow from the start, and the earliest
  // candidate with words left wins.
  const position = tokens.indexOf(resourceToken);
  const remainingTokens = [...tokens];
  let best: { readonly index: number; readonly distance: number; readonly words: number } | undefined;
  for (const [index, token] of tokens.entries()) {
    if (!isPossibleKeyword(token)) continue;
    // With a threshold of 1, a single recorded use is enough to drop a word. With 2, a word
    // counted once still stays.
    const words = token.split(separator).filter((word) => word && (counts[word] ?? 0) < threshold);
    remainingTokens[index] = words.join(separator) + separator;
    if (words.length === 0) continue;
    // In "red&!@", "show", "accounts##@", "acme&!@", the distances are 2 and 1, so "acme" replaces
    // "red" as the best.
    const candidate = { index, distance: Math.abs(index - position), words: words.length };
    const isBetter =
      !best ||
      candidate.distance < best.distance ||
      (candidate.distance === best.distance && candidate.words > best.words);
    const discarded = isBetter ? best : candidate;
    // The loser is blanked rather than removed, because the indexes must keep matching those of
    // the original tokens.
    if (discarded) remainingTokens[discarded.index] = '';
    if (isBetter) best = candidate;
  }
  return remainingTokens;
}

/** Finds the words of an utterance that are most likely the name of a record. */
export async function findPossibleQuery(
  text: string,
  resourceWords: string | undefined,
  stopwords: readonly string[],
  savedSearches: readonly string[] = [],
  threshold = 1,
): Promise<string> {
  const words = text.trim().split(/\s+/).filter(Boolean);
  // This also covers blank text, since the condition holds for an empty list.
  if (words.every((word) => isStopword(word, stopwords))) return '';
  if (text === resourceWords) return text;
  const resourceToken = resourceWords
    ? resourceWords
        .split(/\s+/)
        .map((word) => word + RESOURCE_MARK)
        .join('')
    : undefined;
  const markedText = resourceWords && resourceToken ? text.replace(resourceWords, resourceToken) : text;
  const tokens = combinePossibleKeywords(markedText.split(/\s+/).filter(Boolean), stopwords, savedSearches);
  const likely = await findMostLikelyKeyword(tokens, resourceToken, SEPARATOR, RESOURCE_MARK, threshold);
  // Candidates still end in the separator here, so they don't equal a stopword, and a saved search
  // name keeps its stopwords.
  const keyword = likely.filter((token) => !isStopword(token, stopwords)).join(' ');
  return collapse(keyword.replaceAll(SEPARATOR, ' ').replaceAll(RESOURCE_MARK, ' ')).replace(
    /^[^A-Za-z0-9]+|[^A-Za-z0-9]+$/g,
    '',
  );
}
