/*
 * Checks two functions that need no page: `readTreeDnd`, which reduces an option of unknown shape
 * to what the tree can use, and `placeMarker`, which computes where the arrow and line of the drop
 * marker go.
 */
import { describe, expect, it } from 'vitest';
import { placeMarker } from './markerPlace.ts';
import { readTreeDnd } from './treeDndOption.ts';

const callback = () => {};

describe('the "dnd" option of a tree', () => {
  it.each<[string, unknown, { isReordering?: boolean; drag?: object; drop?: object }]>([
    ['no value', undefined, {}],
    ['an unknown value for reordering', { reorder: 'yes' }, {}],
    ['reordering', { reorder: 'enable' }, { isReordering: true }],
    [
      'reordering, and a callback for the end of a drag',
      { reorder: 'enable', drag: { node: { dragEnd: callback } } },
      { isReordering: true, drag: { dragEnd: callback } },
    ],
    ['only a callback for the end of a drag', { drag: { node: { dragEnd: callback } } }, {}],
    ['a single data type', { drag: { node: { dataTypes: 'a', dragStart: 'b' } } }, { drag: { dataTypes: ['a'] } }],
    ['data types without a drop callback', { drop: { node: { dataTypes: ['a'], dragOver: callback } } }, {}],
    ['a drop callback', { drop: { node: { drop: callback, dataTypes: 3 } } }, { drop: { drop: callback } }],
  ])('is read correctly with %s', (_name, option, expected) => {
    // Cases list only what differs from these defaults. For example, `dataTypes: 'a'` becomes
    // `['a']`, while `dragStart: 'b'` is dropped because it isn't a function.
    expect(readTreeDnd(option)).toEqual({ isReordering: false, drag: undefined, drop: undefined, ...expected });
  });
});

// The pairs are left and top in pixels. From right to left, the arrow moves to the other end of
// the node, and `inside` is 4 px further in than `after` either way: 109 against 105, and 366
// against 370. Only `inside` has no line.
it.each([
  ['before', false, [105, 190], [113, 197]],
  ['first', false, [105, 190], [113, 197]],
  ['after', false, [105, 219], [113, 227]],
  ['inside', false, [109, 204], undefined],
  ['after', true, [370, 219], [270, 227]],
  ['inside', true, [366, 204], undefined],
] as const)('places the marker for %s (right to left: %s)', (position, isRtl, arrow, line) => {
  const node = { left: 100, top: 200, width: 300, height: 24, isLeaf: false };
  const place = placeMarker(position, node, 100, isRtl);
  const pairOf = (at: { left: number; top: number } | undefined) => at && [at.left, at.top];
  expect([pairOf(place.arrow), pairOf(place.line)]).toEqual([arrow, line]);
});
