/**
 * Different characters that people take for the same: wide and narrow ones, dashes and minus signs, apostrophes, blanks.
 * Marks of writing direction, which nobody sees or types, go.
 */
export function unifyCharacters(text: string): string {
  return text
    .replace(/[‘’ʼ´`]/g, "'")
    .normalize('NFKC')
    .replace(/\p{Cf}/gu, '')
    .replace(/[\p{Pd}−]/gu, '-')
    .replace(/\s/g, ' ');
}
