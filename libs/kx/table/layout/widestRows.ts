/** Matches text where lines can break. Scripts without spaces have only short words. */
const breaks = /[\s\p{Pd}\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]+/u;

/**
 * Returns the indexes of the rows with the widest text and the widest word of each column. No other row needs more
 * width.
 */
export function findWidestRows(
  rows: readonly (readonly string[])[],
  widthOf: (text: string, column: number) => number,
): ReadonlySet<number> {
  const widest = new Set<number>();
  for (const column of rows[0]?.keys() ?? []) {
    const texts = rows.map((row) => row[column] ?? '');
    widest.add(findWidest(texts, (text) => widthOf(text, column)));
    const words = new Map<string, number>();
    const widthOfWord = (word: string) => {
      const width = words.get(word) ?? widthOf(word, column);
      words.set(word, width);
      return width;
    };
    widest.add(findWidest(texts, (text) => Math.max(...text.split(breaks).map(widthOfWord))));
  }
  return widest;
}

function findWidest(texts: readonly string[], widthOf: (text: string) => number): number {
  let [widestIndex, maxWidth] = [0, -1];
  for (const [index, text] of texts.entries()) {
    const width = widthOf(text);
    if (width > maxWidth) [widestIndex, maxWidth] = [index, width];
  }
  return widestIndex;
}
