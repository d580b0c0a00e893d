/**
 * Returns a text in the form that searches compare: without case, accents and other variants of the same letter, in any
 * script. SQL statements call it `fold`.
 */
export function foldText(text: string): string {
  // Keeps marks that are letters of their own, such as the vowels of Indian scripts: they aren't diacritics.
  return text
    .normalize('NFKD')
    .replace(/(?=\p{M})\p{Diacritic}/gu, '')
    .toUpperCase();
}
