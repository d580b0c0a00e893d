/** A text in its order, cut so that each second part, from the second one on, is a match. */
export function splitByMatch(text: string, match: string): readonly string[] {
  const pattern = match.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');
  return pattern ? text.split(new RegExp(`(${pattern})`, 'giu')) : [text];
}
