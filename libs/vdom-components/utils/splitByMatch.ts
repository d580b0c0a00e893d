/** Splits a text so that every second part, beginning with the second one, is a match. */
export function splitByMatch(text: string, match: string): readonly string[] {
  const pattern = match.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');
  return pattern ? text.split(new RegExp(`(${pattern})`, 'giu')) : [text];
}
