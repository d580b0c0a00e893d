/**
 * Replaces characters that look alike with a single one: wide and narrow characters, dashes and minus signs,
 * apostrophes, spaces. Removes direction marks, which are invisible.
 */
export function unifyCharacters(text: string): string {
  return text
    .replace(/[‘’ʼ´`]/g, "'")
    .normalize('NFKC')
    .replace(/\p{Cf}/gu, '')
    .replace(/[\p{Pd}−]/gu, '-')
    .replace(/\s/g, ' ');
}
