export const ELLIPSIS = '…';

/** Each code unit of such a text is a character by itself. */
const isSimple = /^[ -\u02ff]*$/;

let segmenter: Intl.Segmenter | undefined;

/** Where each character ends, as readers count them: an emoji is one, and so is a letter with its accents. */
function endsOf(text: string): readonly number[] {
  if (isSimple.test(text)) return Array.from(text, (_, index) => index + 1);
  segmenter ??= new Intl.Segmenter();
  return Array.from(segmenter.segment(text), ({ index, segment }) => index + segment.length);
}

/**
 * The text itself where it fits, else the longest start that fits with "…" after it. Empty when that leaves fewer than `minChars`
 * characters.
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
