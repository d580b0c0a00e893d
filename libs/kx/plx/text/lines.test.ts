/*
 * Checks how texts are shortened and broken into lines, without fonts or a browser. A fake measure
 * counts code points, so the expected lines can be worked out by hand. The tables join lines with
 * "|" to show where each break falls.
 */
import { describe, expect, it } from 'vitest';
import { breakWords, keepLines } from './breakLines.ts';
import { shorten } from './shorten.ts';

/** Pretends that all characters have the same width. */
const fitsInto = (width: number) => (text: string) => [...text].length <= width;
const rules = (width: number, lines: number, minChars = 1) => ({
  fits: fitsInto(width),
  minChars,
  // `breakWords` asks for one line beyond the current one to find out whether the current line is
  // the last.
  hasRoomFor: (count: number) => count <= lines,
});

describe('shorten', () => {
  // Widths count code points, but cuts fall between whole characters. The family emoji takes five
  // code points, so "ab", the emoji and "…" need 8 and don't fit into 5. Only "ab…" remains.
  it.each<[string, number, number, string]>([
    ['Revenue', 7, 1, 'Revenue'],
    ['Revenue', 6, 1, 'Reven…'],
    ['Revenue', 2, 1, 'R…'],
    ['Revenue', 2, 2, ''],
    ['Revenue', 1, 1, ''],
    ['Revenue', 1, 0, '…'],
    ['Revenue', 0, 0, ''],
    ['Revenue', 6, 7, ''],
    ['مبيعات العام', 5, 1, 'مبيع…'],
    // An emoji of several code points is one character, and so is "é" with a separate accent.
    ['ab👩‍👩‍👧cd', 5, 1, 'ab…'],
    ['cafe\u0301 au lait', 5, 1, 'caf…'],
    ['👩‍👩‍👧 at home', 3, 1, ''],
    ['', 0, 1, ''],
  ])('%j in a width of %i, with at least %i characters, becomes %j', (text, width, minChars, expected) => {
    expect(shorten(text, minChars, fitsInto(width))).toBe(expected);
  });
});

describe('breakWords', () => {
  // With room for no lines, the first line is still treated as the last one and shortened, which
  // gives "one …".
  it.each<[string, string, number, number, string | undefined, boolean?]>([
    ['breaks between words', 'one two six ten', 7, 9, 'one two|six ten'],
    ['breaks at any whitespace', ' one\n\ttwo   six ', 7, 9, 'one two|six'],
    ['shortens the last line when there is no room for more', 'one two six ten elf', 7, 2, 'one two|six te…', true],
    ['shortens a word that is too long', 'a steamship company', 7, 9, 'a|steams…|company', true],
    ['returns at least one line', 'one two', 5, 0, 'one …', true],
    ['returns undefined if nothing can be shown', 'one two', 1, 9, undefined],
  ])('%s', (_name, text, width, lines, expected, isTruncated = false) => {
    const broken = breakWords(text, rules(width, lines));
    // Stays undefined if there is no result, which differs from the empty string of a result
    // without lines.
    expect(broken?.lines.join('|')).toBe(expected);
    expect(broken?.isTruncated ?? false).toBe(isTruncated);
  });

  it('returns undefined if a word is too long and must not be shortened', () => {
    expect(breakWords('a steamship', rules(7, 9), false)).toBeUndefined();
    // No word is wider than 4 here, so the ban on cutting words has no effect.
    expect(breakWords('a ship', rules(4, 9), false)?.lines).toEqual(['a', 'ship']);
  });

  it('truncates the text on the previous line if the next word cannot be shown', () => {
    // "efghij" would need five characters and "…", which is 6 and too wide. The previous line has
    // no room for "…" either, so it stays as it is and only the flag tells that text is missing.
    expect(breakWords('ab cd efghij', rules(5, 9, 5))).toEqual({ lines: ['ab cd'], isTruncated: true });
    // Each "W" counts as three, so "WW…" needs 7 and doesn't fit into 6. The previous line has
    // room for "…", but not for a "W" before it.
    const fitsWithWideW = (text: string) => fitsInto(6)(text.replaceAll('W', 'www'));
    expect(breakWords('a i WWW', { ...rules(6, 9, 2), fits: fitsWithWideW })).toEqual({
      lines: ['a i …'],
      isTruncated: true,
    });
  });
});

// An empty text gives a result without lines, but a text with no room for any line gives
// undefined. Dropping whole lines counts as truncation, even if the lines that remain are
// complete.
it.each<[string, number, number, string | undefined, boolean?]>([
  ['Two  words\n\r\nand three', 9, 9, 'Two words|and three'],
  ['Two words\nand three', 6, 9, 'Two w…|and t…', true],
  ['Two words\nand three', 9, 1, 'Two words', true],
  ['Two words', 9, 0, undefined],
  ['', 9, 9, ''],
])('keepLines keeps the lines of %j', (text, width, lines, expected, isTruncated = false) => {
  const broken = keepLines(text, rules(width, lines));
  expect(broken?.lines.join('|')).toBe(expected);
  expect(broken?.isTruncated ?? false).toBe(isTruncated);
});
