import { type PatternField, patternFields } from './dateTimePatternTables.ts';

/** Literal text, or a field. */
export type PatternPiece = string | PatternField;

export interface DateTimePattern {
  readonly text: string;
  /** Pieces before the first unsupported letters. */
  readonly pieces: readonly PatternPiece[];
  readonly unsupportedLetters: string | undefined;
}

/** Matches a quote, a quoted text, an escaped character, a run of one letter, or anything else. */
const pieceExpression = /''|'((?:[^'\\]|''|\\.)*)'?|\\(['\\])|(([A-Za-z])\4*)|[^A-Za-z'\\]+|\\/gsu;

const unescaped = (quoted: string) => quoted.replace(/''|\\(['\\])/g, (_, escaped: string) => escaped ?? "'");

export function splitPattern(text: string): DateTimePattern {
  const pieces: PatternPiece[] = [];
  for (const [whole, quoted, escaped, run] of text.matchAll(pieceExpression)) {
    if (run) {
      const field = patternFields.get(run);
      if (!field) return { text, pieces, unsupportedLetters: run };
      pieces.push(field);
    } else {
      pieces.push(quoted === undefined ? (escaped ?? (whole === "''" ? "'" : whole)) : unescaped(quoted));
    }
  }
  return { text, pieces, unsupportedLetters: undefined };
}

/** Quotes a text for use in a pattern. */
export function quoted(text: string): string {
  return text.replaceAll("'", "\\'").replace(/\p{L}[\p{L}\p{M}]*/gu, "'$&'");
}
