/**
 * Returns a text in the form that searches compare: without case, accents and other variants of the same letter, in any
 * script. Typographic apostrophes, quotes and dashes become the ones on a keyboard, and Arabic digits become 0 to 9.
 * SQL statements call it `fold`.
 */
export function foldText(text: string): string {
  return (
    text
      // Must come before `normalize`, which turns some of these characters into a space or into two characters.
      .replace(/[`\u00B4\u02B9\u02BB\u02BC\u2018-\u201B\u2032]/g, "'")
      .replace(/[\u00AB\u00BB\u201C-\u201F\u2033]/g, '"')
      .replace(/[\p{Pd}\u2212]/gu, '-')
      .replace(/[\u0660-\u0669\u06F0-\u06F9]/g, (digit) => String(digit.charCodeAt(0) % 16))
      .normalize('NFKD')
      // Keeps marks that are letters of their own, such as the vowels of Indian scripts: they aren't diacritics.
      .replace(/(?=\p{M})\p{Diacritic}/gu, '')
      .toUpperCase()
  );
}

const apostrophes = "'`\u00B4\u02B9\u02BB\u02BC\u2018-\u201B\u2032";
const respelledLine = new RegExp(`^.*[äöüÄÖÜ${apostrophes}].*$`, 'gm');

/** Returns the other spelling of a name: "Mueller" for "Müller", and "OBrien" for "O’Brien". */
const respell = (name: string) =>
  name.replace(/[äöüÄÖÜ]/g, (letter) => `${letter}e`).replace(new RegExp(`[${apostrophes}]`, 'g'), '');

/**
 * Folds a text in which users search. Each line with umlauts or apostrophes ends with their other spelling, so that
 * both "Muller" and "Mueller" find "Müller". SQL statements call it `fold_searched`.
 */
export const foldSearchedText = (text: string): string =>
  foldText(text.normalize('NFC').replace(respelledLine, (line) => `${line} ${respell(line)}`));
