/**
 * Replaces typographic apostrophes, quotes and dashes with the ones on a keyboard, and Arabic digits with 0 to 9, so
 * that searches find both.
 */
export const toPlainMarks = (text: string): string =>
  text
    .replace(/[`\u00B4\u02B9\u02BB\u02BC\u2018-\u201B\u2032]/g, "'")
    .replace(/[\u00AB\u00BB\u201C-\u201F\u2033]/g, '"')
    .replace(/[\p{Pd}\u2212]/gu, '-')
    .replace(/[\u0660-\u0669\u06F0-\u06F9]/g, (digit) => String(digit.charCodeAt(0) % 16));

/** Removes case and accents, and turns "²" into "2". Only upper case turns "ß" into the usual other spelling, "SS". */
export const foldText = (text: string): string =>
  toPlainMarks(text).normalize('NFKD').replace(/\p{M}/gu, '').toUpperCase().toLowerCase();
