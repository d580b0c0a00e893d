/*
 * Checks `shareByContent` with one table of cases, each giving columns, the available width and
 * the expected widths. The cases cover extra room, too little room and hidden columns.
 */
import { expect, it } from 'vitest';
import { type ContentColumn, shareByContent } from './contentWidths.ts';

const text = (least: number, full: number, maxWidth = Number.POSITIVE_INFINITY): ContentColumn => ({
  least,
  full,
  maxWidth,
  isGiven: false,
});
const fixedWidth = (least: number, full = least): ContentColumn => ({ ...text(least, full), isGiven: true });
const hidden = text(0, 0);

// For 'each pixel only once', the fraction is (50 - 30) / (60 - 30). The running additions 6.67,
// 13.33 and 20 round to 7, 13 and 20, so the columns grow by 7, 6 and 7, which is 20 in total.
it.each<[string, readonly ContentColumn[], number, readonly number[]]>([
  ['extra width in proportion to the content', [text(50, 100), text(50, 200)], 600, [200, 400]],
  [
    'extra width only to columns without a given width',
    [text(50, 100), fixedWidth(80), text(50, 100)],
    300,
    [110, 80, 110],
  ],
  ['extra width to given widths if there are no others', [fixedWidth(50, 100), fixedWidth(200)], 600, [200, 400]],
  ['width beyond the maximum of a column to the others', [text(20, 100, 120), text(20, 100)], 400, [120, 280]],
  ['insufficient width in proportion to the content', [text(50, 100), text(50, 250)], 225, [75, 150]],
  ['insufficient width to given widths first', [text(50, 150), fixedWidth(40, 100)], 200, [100, 100]],
  ['very little width without breaking words', [text(50, 150), fixedWidth(40, 100)], 80, [50, 40]],
  ['each pixel only once', [text(10, 20), text(10, 20), text(10, 20)], 50, [17, 16, 17]],
  ['nothing to hidden columns', [text(50, 100), hidden, text(50, 100)], 300, [150, 0, 150]],
  ['nothing if all columns are hidden', [hidden, hidden], 300, [0, 0]],
])('distributes %s', (_name, columns, room, widths) => {
  expect(shareByContent(columns, room)).toEqual(widths);
});
