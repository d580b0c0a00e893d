import { shorten } from './shorten.ts';

export interface LineRules {
  /** Whether a line is wide enough for the text. */
  readonly fits: (text: string) => boolean;
  /** How many characters a cut line keeps at least. */
  readonly minChars: number;
  readonly hasRoomFor: (lines: number) => boolean;
}

export interface BrokenText {
  readonly lines: readonly string[];
  readonly isTruncated: boolean;
}

/**
 * Breaks a text between its words. One that is wider than a line is cut on a line of its own, unless the caller would rather have
 * nothing. Undefined where nothing can be shown.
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
      // The line before tells that there is more.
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

/** Keeps the lines that the text has, and cuts those that are too wide. */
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
