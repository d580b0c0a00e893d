/*
 * Checks the limits at which a pointer's place on a tree node, or its nearer side on an item,
 * changes from one drop position to the next.
 */
import { describe, expect, it } from 'vitest';
import { findNearerSide, findPlaceInNode } from './dropPosition.ts';

describe('drop positions', () => {
  it.each([
    [9, false, 'before'],
    [10, false, 'inside'],
    [30, true, 'inside'],
    [31, false, 'after'],
    [31, true, 'first'],
  ])('an offset of %i pixels in a node of 40 pixels (expanded: %s) means %s', (offset, isExpanded, place) => {
    expect(findPlaceInNode(offset, 40, isExpanded)).toBe(place);
  });

  // The item reaches from 100 to 141 vertically, so its middle is 120.5: 120 is above it, and 121
  // below.
  it.each([
    ['down', { clientX: 10, clientY: 120 }, 'before'],
    ['down', { clientX: 190, clientY: 121 }, 'after'],
    ['ltr', { clientX: 10, clientY: 190 }, 'before'],
    ['rtl', { clientX: 10, clientY: 190 }, 'after'],
    ['rtl', { clientX: 190, clientY: 101 }, 'before'],
  ] as const)('in items that flow %s, a pointer at %o means %s', (flow, pointer, side) => {
    expect(findNearerSide({ left: 0, top: 100, width: 200, height: 41 }, pointer, flow)).toBe(side);
  });
});
