/**
 * Splits the text of an expression into names, signs and literal values, and closes the list with
 * an `end` token. One sticky pattern matches a token at a time, and its `lastIndex` carries the
 * position from match to match.
 */
export type Token =
  | { readonly kind: 'name' | 'sign'; readonly text: string }
  | { readonly kind: 'value'; readonly value: string | number }
  | { readonly kind: 'end' };

/**
 * `?.` before a digit isn't one sign, so `a?.5:1` is a condition with the number 0.5.
 */
const pattern =
  /\s*(?:(?<number>(?:\d+\.?\d*|\.\d+)(?:[eE][+-]?\d+)?)|(?<name>[\p{ID_Start}$_][\p{ID_Continue}$]*)|(?<text>"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*')|(?<sign>\?\.(?!\d)|\?\?|&&|\|\||[=!]==?|[<>]=?|[-+*/%!?:.,()[\]{}]))/suy;

const escapes: Readonly<Record<string, string>> = { n: '\n', r: '\r', t: '\t', b: '\b', f: '\f', v: '\v', 0: '\0' };

function readText(quoted: string): string {
  return quoted
    .slice(1, -1)
    .replace(/\\(?:u([\da-fA-F]{4})|x([\da-fA-F]{2})|(.))/gsu, (_, long?: string, short?: string, other = '') => {
      const code = long ?? short;
      return code ? String.fromCharCode(Number.parseInt(code, 16)) : (escapes[other] ?? other);
    });
}

export function tokensOf(text: string): readonly Token[] {
  const tokens: Token[] = [];
  // Spaces at the end are left out, because the pattern needs a token after them and would fail.
  const end = text.trimEnd().length;
  // The pattern is shared, and a successful call leaves its position at the end of the previous
  // text.
  pattern.lastIndex = 0;
  while (pattern.lastIndex < end) {
    // Kept for the error message, since a failed match resets `lastIndex` to 0.
    const start = pattern.lastIndex;
    const groups = pattern.exec(text)?.groups;
    if (!groups) throw new Error(`Unexpected "${text.slice(start).trim().charAt(0)}"`);
    const { number, name, text: quoted, sign } = groups;
    if (number !== undefined) tokens.push({ kind: 'value', value: Number(number) });
    else if (quoted !== undefined) tokens.push({ kind: 'value', value: readText(quoted) });
    else if (name !== undefined) tokens.push({ kind: 'name', text: name });
    else if (sign !== undefined) tokens.push({ kind: 'sign', text: sign });
  }
  tokens.push({ kind: 'end' });
  return tokens;
}
