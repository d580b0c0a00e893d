const maxEncodings = 4;

/** Decodes each "%xx", even if the rest of the text isn't validly encoded. */
const unescapeOnce = (text: string) =>
  text.replace(/%([0-9a-f]{2})/gi, (_, code: string) => String.fromCharCode(Number.parseInt(code, 16)));

/**
 * Whether a path leads upwards, in any form that a server behind this one might understand: encoded, encoded several
 * times, with backslashes, or with a parameter after the dots.
 */
export function leadsUpwards(path: string): boolean {
  let text = path;
  for (let encodings = 0; unescapeOnce(text) !== text; encodings++) {
    if (encodings === maxEncodings) return true;
    text = unescapeOnce(text);
  }
  return text.includes('\0') || text.split(/[/\\]/).some((segment) => segment.split(';', 1)[0] === '..');
}

/** Decodes a part of a URL. Undefined if it isn't validly encoded. */
export function decode(text: string): string | undefined {
  try {
    return decodeURIComponent(text);
  } catch {
    return undefined;
  }
}
