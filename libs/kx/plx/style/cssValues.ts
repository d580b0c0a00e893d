/** Returns the index of the closing bracket for the one at `open`, or -1. */
function closingBracket(text: string, open: number): number {
  let depth = 0;
  for (let at = open; at < text.length; at++) {
    if (text[at] === '(') depth++;
    else if (text[at] === ')' && --depth === 0) return at;
  }
  return -1;
}

/** Splits a text at each separator outside brackets. Trims the parts and omits empty ones. */
export function splitOutsideBrackets(text: string, separator: RegExp): readonly string[] {
  const parts = [''];
  for (let at = 0; at < text.length; at++) {
    const end = text[at] === '(' ? closingBracket(text, at) : at;
    if (end > at) {
      parts[parts.length - 1] += text.slice(at, end + 1);
      at = end;
    } else if (separator.test(text.charAt(at))) {
      parts.push('');
    } else {
      parts[parts.length - 1] += text.charAt(at);
    }
  }
  return parts.map((part) => part.trim()).filter(Boolean);
}

/**
 * Returns the function call at the start of a text, such as "rgb(1, 2, 3)". Returns undefined if there is none, or if
 * it isn't closed.
 */
export function leadingCall(text: string): string | undefined {
  const open = /^[a-z-]+\(/i.exec(text)?.[0].length;
  const end = open === undefined ? -1 : closingBracket(text, open - 1);
  return end < 0 ? undefined : text.slice(0, end + 1);
}
