import { shorten } from './shorten.ts';

export interface LineRules {
  /** Whether the text fits into a line. */
  readonly fits: (text: string) => boolean;
  /** Minimum number of characters before the "…" of a shortened line. */
  readonly minChars: number;
  readonly hasRoomFor: (lines: number) => boolean;
}

export interface BrokenText {
  readonly lines: readonly string[];
  readonly isTruncated: boolean;
}

/**
 * Breaks a text between its words. A word that is wider than a line is shortened on a line of its own. Returns
 * undefined if this would be necessary but `mayCutWords` is false, or if nothing can be shown.
 */
export function breakWords(text: string, rules: LineRules, mayCutWords = true): BrokenText | undefined {
  const { fits, minChars, hasRoomFor } = rules;
  const words = text.trim().split(/\s+/);
  const lines: string[] = [];
  let line = '';
  let isTruncated = false;
  for (let at = 0; at < words.length; ) {
    const word = words[at] ?? '';
    const wanted = line ? `${line} ${word}` : word;
    if (fits(wanted)) {
      line = wanted;
      at++;
      continue;
    }
    const isLast = !hasRoomFor(lines.length + 2);
    if (line && !isLast) {
      lines.push(line);
      line = '';
      continue;
    }
    const shown = shorten(wanted, minChars, fits) || line;
    if (!shown) {
      // The previous line shows that there is more text.
      const before = lines.pop();
      if (before === undefined) return undefined;
      const end = isTruncated ? before : shorten(`${before} ${word}`, minChars, fits) || before;
      return { lines: [...lines, end], isTruncated: true };
    }
    if (isLast) return { lines: [...lines, shown], isTruncated: true };
    if (!mayCutWords) return undefined;
    lines.push(shown);
    isTruncated = true;
    at++;
  }
  return { lines: line ? [...lines, line] : lines, isTruncated };
}

/** Keeps the line breaks of the text, and shortens lines that are too wide. */
export function keepLines(text: string, { fits, minChars, hasRoomFor }: LineRules): BrokenText | undefined {
  const wanted = text
    .split(/[\r\n]+/)
    .map((line) => line.trim().replace(/\s+/g, ' '))
    .filter(Boolean);
  const lines: string[] = [];
  for (const line of wanted) {
    if (!hasRoomFor(lines.length + 1)) break;
    const shown = shorten(line, minChars, fits);
    if (shown) lines.push(shown);
  }
  const isTruncated = lines.join('\n') !== wanted.join('\n');
  return isTruncated && lines.length === 0 ? undefined : { lines, isTruncated };
}
