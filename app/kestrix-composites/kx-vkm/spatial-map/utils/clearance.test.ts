/*
 * Checks how far the map moves to free its pins from two controls, in pixels from the middle of
 * the map.
 */
import { expect, test } from 'vitest';
import { findClearance } from './clearance.ts';

const size = { width: 390, height: 844 };
/**
 * A pin with its tip at -352 reaches up to -394. Moving it down by 24 puts its top exactly at
 * -370, where the search ends.
 */
const search = { left: -183, right: 183, top: -414, bottom: -370 };
const zoom = { left: 139, right: 183, top: -44, bottom: 44 };

test.for([
  ['stays if no pin is covered', [{ x: 0, y: -100 }], { x: 0, y: 0 }],
  ['moves down if the search covers a pin', [{ x: 0, y: -352 }], { x: 0, y: 24 }],
  ['moves sideways if the zoom buttons cover a pin', [{ x: 145, y: 8 }], { x: -24, y: 0 }],
  [
    'does not push another pin off the map',
    [
      { x: 145, y: 8 },
      { x: -185, y: 8 },
    ],
    { x: 0, y: -60 },
  ],
] as const)('the map %s', ([, tips, move]) => {
  expect(findClearance(tips, [search, zoom], size)).toEqual(move);
});
