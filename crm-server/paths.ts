const mostEncodings = 4;

/** Each "%xx" as its character, whatever else stands in the text. */
const unescapeOnce = (text: string) =>
  text.replace(/%([0-9a-f]{2})/gi, (_, code: string) => String.fromCharCode(Number.parseInt(code, 16)));

/**
 * Whether a path leads upwards, in any of the ways in which some server behind might read it: encoded, encoded again,
 * with backslashes, or with a parameter behind the dots.
 */
export function climbs(path: string): boolean {
  let text = path;
  for (let encodings = 0; unescapeOnce(text) !== text; encodings++) {
    if (encodings === mostEncodings) return true;
    text = unescapeOnce(text);
  }
  return text.includes('\0') || text.split(/[/\\]/).some((segment) => segment.split(';', 1)[0] === '..');
}

/** Undefined when it is no encoded text. */
export function decode(text: string): string | undefined {
  try {
    return decodeURIComponent(text);
  } catch {
    return undefined;
  }
}
