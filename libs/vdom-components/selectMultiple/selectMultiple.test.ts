/*
 * Checks the calculations behind the field without rendering it: where its list opens, which text
 * stands for an item, and how the texts are joined.
 */
import { expect, it } from 'vitest';
import { type ItemText, joinTexts, textOf } from './itemContext.ts';
import { findRoom } from './room.ts';

// In the third case, 844 - 756 - 12 leaves 76 pixels below and 700 - 12 leaves 688 above, so the
// list opens upwards. In the last, 12 below still beat 8 above.
it.each([
  ['below its field', { top: 100, bottom: 156 }, { top: 0, bottom: 844 }, { side: 'bottom', height: 676 }],
  [
    'below its field, above the on-screen keyboard',
    { top: 100, bottom: 156 },
    { top: 0, bottom: 400 },
    { side: 'bottom', height: 232 },
  ],
  [
    'above its field at the end of the page',
    { top: 700, bottom: 756 },
    { top: 0, bottom: 844 },
    { side: 'top', height: 688 },
  ],
  [
    'in the part of the page that the on-screen keyboard leaves visible',
    { top: 500, bottom: 556 },
    { top: 300, bottom: 600 },
    { side: 'top', height: 188 },
  ],
  [
    'below its field if there is no room at all',
    { top: 20, bottom: 76 },
    { top: 0, bottom: 100 },
    { side: 'bottom', height: 12 },
  ],
])('a list opens %s', (_name, field, view, room) => {
  // The height is what remains between the field and the edge, less 4 pixels beside the field and 8 at the edge.
  expect(findRoom(field, view)).toEqual(room);
});

// The key "D" stands in when there is no data, or when an object comes without an `itemText`. A
// label that is null gives an empty text instead, not the key.
it.each<[unknown, ItemText | undefined, string]>([
  [{ label: 'Dairy' }, 'label', 'Dairy'],
  [{ label: null }, 'label', ''],
  [['a', 'Dairy'], 1, 'Dairy'],
  [{ label: 'Dairy' }, ({ key, data }) => `${key} ${JSON.stringify(data)}`, 'D {"label":"Dairy"}'],
  ['Dairy', undefined, 'Dairy'],
  [{ label: 'Dairy' }, undefined, 'D'],
  [undefined, 'label', 'D'],
])('the text of %j with the itemText %s is "%s"', (data, itemText, text) => {
  expect(textOf({ key: 'D', data, metadata: { key: 'D' } }, itemText)).toBe(text);
});

// Arabic has its own comma, so a fixed ", " would fail here.
it('joins texts with the separator of the language', () => {
  expect(['en-IE', 'ar-EG'].map((locale) => joinTexts(['A', 'B'], locale))).toEqual(['A, B', 'A، B']);
});
