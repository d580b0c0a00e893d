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
 * undefined if a word would have to be shortened but `mayCutWords` is false, or if nothing can be shown.
 */
export function breakWords(text: string, rules: LineRules, mayCutWords = true): BrokenText | undefined {
  const { fits, minChars, hasRoomFor } = rules;
  const words = text.trim().split(/\s+/);
  const lines: string[] = [];
  let line = '';
  let isTruncated = false;
  for (let at = 0; at < words.length; ) {
    const word = words[at] ?? '';
    const candidate = line ? `${line} ${word}` : word;
    if (fits(candidate)) {
      line = candidate;
      at++;
      continue;
    }
    const isLastLine = !hasRoomFor(lines.length + 2);
    if (line && !isLastLine) {
      lines.push(line);
      line = '';
      continue;
    }
    const shortened = shorten(candidate, minChars, fits) || line;
    if (!shortened) {
      // Ends the previous line with "…" to show that there is more text.
      const previousLine = lines.pop();
      if (previousLine === undefined) return undefined;
      const lastLine = isTruncated ? previousLine : shorten(`${previousLine} ${word}`, minChars, fits) || previousLine;
      return { lines: [...lines, lastLine], isTruncated: true };
    }
    if (isLastLine) return { lines: [...lines, shortened], isTruncated: true };
    if (!mayCutWords) return undefined;
    lines.push(shortened);
    isTruncated = true;
    at++;
  }
  return { lines: line ? [...lines, line] : lines, isTruncated };
}

/** Keeps the line breaks of the text, and shortens lines that are too wide. */
export function keepLines(text: string, { fits, minChars, hasRoomFor }: LineRules): BrokenText | undefined {
  const sourceLines = text
    .split(/[\r\n]+/)
    .map((line) => line.trim().replace(/\s+/g, ' '))
    .filter(Boolean);
  const lines: string[] = [];
  for (const line of sourceLines) {
    if (!hasRoomFor(lines.length + 1)) break;
    const shortened = shorten(line, minChars, fits);
    if (shortened) lines.push(shortened);
  }
  const isTruncated = lines.join('\n') !== sourceLines.join('\n');
  return isTruncated && lines.length === 0 ? undefined : { lines, isTruncated };
}
