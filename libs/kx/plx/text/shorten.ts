export const ELLIPSIS = '…';

/** Matches texts in which each code unit is a character. */
const isSimple = /^[ -\u02ff]*$/;

let segmenter: Intl.Segmenter | undefined;

/**
 * Returns the end of each character as readers count them: an emoji is one character, and so is a letter with its
 * accents.
 */
function endsOf(text: string): readonly number[] {
  if (isSimple.test(text)) return Array.from(text, (_, index) => index + 1);
  segmenter ??= new Intl.Segmenter();
  return Array.from(segmenter.segment(text), ({ index, segment }) => index + segment.length);
}

/**
 * Returns the text if it fits, otherwise its longest start that fits with "…" after it. Returns an empty text if fewer
 * than `minChars` characters fit.
 */
export function shorten(text: string, minChars: number, fits: (text: string) => boolean): string {
  if (fits(text)) return text;
  const ends = endsOf(text);
  const cut = (length: number) => text.slice(0, ends[length - 1] ?? 0) + ELLIPSIS;
  let [longest, tooLong] = [minChars, ends.length];
  if (longest >= tooLong || !fits(cut(longest))) return '';
  while (tooLong - longest > 1) {
    const middle = (longest + tooLong) >> 1;
    if (fits(cut(middle))) longest = middle;
    else tooLong = middle;
  }
  return cut(longest);
}
