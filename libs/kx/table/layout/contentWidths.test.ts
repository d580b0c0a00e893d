import { expect, it } from 'vitest';
import { type ContentColumn, shareByContent } from './contentWidths.ts';

const text = (least: number, full: number, maxWidth = Number.POSITIVE_INFINITY): ContentColumn => ({
  least,
  full,
  maxWidth,
  isGiven: false,
});
const given = (least: number, full = least): ContentColumn => ({ ...text(least, full), isGiven: true });
const hidden = text(0, 0);

it.each<[string, readonly ContentColumn[], number, readonly number[]]>([
  ['more than they need by what they need', [text(50, 100), text(50, 200)], 600, [200, 400]],
  ['what is left to all but given ones', [text(50, 100), given(80), text(50, 100)], 300, [110, 80, 110]],
  ['what is left to given ones where there are no others', [given(50, 100), given(200)], 600, [200, 400]],
  ['what one may not take to the others', [text(20, 100, 120), text(20, 100)], 400, [120, 280]],
  ['too little by what they could use', [text(50, 100), text(50, 250)], 225, [75, 150]],
  ['too little to given ones first', [text(50, 150), given(40, 100)], 200, [100, 100]],
  ['very little, as far as words allow', [text(50, 150), given(40, 100)], 80, [50, 40]],
  ['no pixel twice', [text(10, 20), text(10, 20), text(10, 20)], 50, [17, 16, 17]],
  ['nothing to hidden ones', [text(50, 100), hidden, text(50, 100)], 300, [150, 0, 150]],
  ['nothing at all', [hidden, hidden], 300, [0, 0]],
])('Shares out %s', (_name, columns, room, widths) => {
  expect(shareByContent(columns, room)).toEqual(widths);
});
