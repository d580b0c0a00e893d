/** Similarity of a name to a phrase, from 0 to 1, and the name in lower case. */
export type Match = readonly [score: number, name: string];

/** Sorts names by their similarity to a typed or spoken phrase, best first. */
export function findBestMatch(phrase: string, names: readonly string[]): readonly Match[] {
  const phrasePairs = pairsOf(phrase.toLowerCase());
  return names
    .map((name): Match => [likeness(phrasePairs, pairsOf(name.toLowerCase())), name.toLowerCase()])
    .sort(([firstScore], [secondScore]) => secondScore - firstScore);
}

/** Returns the pairs of adjacent letters in each word. This makes the order of words irrelevant. */
function pairsOf(text: string): readonly string[] {
  return text
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean)
    .flatMap((word) => [...` ${word} `].slice(1).map((letter, index) => ` ${word} `[index] + letter));
}

/** Returns twice the number of shared pairs, divided by the number of all pairs. */
function likeness(pairs: readonly string[], otherPairs: readonly string[]): number {
  const unmatchedPairs = [...otherPairs];
  const shared = pairs.filter((pair) => {
    const index = unmatchedPairs.indexOf(pair);
    if (index >= 0) unmatchedPairs.splice(index, 1);
    return index >= 0;
  });
  const total = pairs.length + otherPairs.length;
  return total > 0 ? (2 * shared.length) / total : 0;
}
