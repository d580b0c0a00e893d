/**
 * A text in the form in which searches compare it: without case, accents and other forms of the same letter, whatever the
 * script. Statements know it as `fold`.
 */
export function foldText(text: string): string {
  // Marks that are letters of their own, such as the vowels of Indian scripts, are no diacritics and stay.
  return text
    .normalize('NFKD')
    .replace(/(?=\p{M})\p{Diacritic}/gu, '')
    .toUpperCase();
}
