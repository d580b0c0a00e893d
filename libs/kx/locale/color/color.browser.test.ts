/*
 * Checks that colors given as text or as hue, saturation and lightness are normalized, formatted
 * as hexadecimal and parsed back to an equal value.
 */
import { expect, test } from 'vitest';
import { Color } from '../../ids/kxcolor.ts';
import { ColorConverter } from '../../ids/kxconverter-color.ts';
import { Object as ObjectUtils } from '../../ids/kxcore-base.ts';

// An alpha of 50% becomes 80, since half of 255 rounds to 128. Hue 360 is the same red as 0.
test.each([
  ['#abc', 'rgba(170, 187, 204, 1)', '#aabbcc'],
  ['rebeccapurple', 'rgba(102, 51, 153, 1)', '#663399'],
  ['rgb(1 2 3 / 50%)', 'rgba(1, 2, 3, 0.5)', '#01020380'],
  [{ h: 120, s: 50, l: 50 }, 'rgba(64, 191, 64, 1)', '#40bf40'],
  [{ h: 360, s: 100, l: 50, a: 0 }, 'rgba(255, 0, 0, 0)', '#ff000000'],
])('%j is the color %s', (given, expected, hexadecimal) => {
  const color = new Color(given);
  expect([String(color), new ColorConverter({ format: 'hex' }).format(color)]).toEqual([expected, hexadecimal]);
  // The leading space must not matter.
  expect(ObjectUtils.compareValues(color, new ColorConverter().parse(` ${hexadecimal}`))).toBe(true);
});

test('a text that is not a color throws', () => {
  expect(() => new Color('greenish')).toThrow('"greenish" is not a color.');
  expect(() => new ColorConverter().parse('greenish')).toThrow('Enter a color such as #1a73e8.');
});
