/*
 * Checks which item an arrow key leads to, using plain boxes in place of drawn components. The
 * handler reads only the key code and each item's bounding box, so no drawing or real event is
 * needed. One group covers the search by row or column, the other the search among packed items,
 * where touching counts first.
 */
import { describe, expect, it } from 'vitest';
import { KeyboardHandler, type Peer, Rectangle } from '../../../ids/kxplx-toolkit.ts';

const [LEFT, UP, RIGHT, DOWN, ENTER] = [37, 38, 39, 40, 13];

interface Box extends Peer {
  readonly name: string;
}

/**
 * The handler would use a default rectangle for a peer without the bounding box method.
 */
const box = (name: string, x: number, y: number, w = 10, h = 10): Box => ({
  name,
  getKeyboardBoundingBox: () => new Rectangle(x, y, w, h),
});
const centered = (name: string, x: number, y: number, size = 100) => box(name, x - size / 2, y - size / 2, size, size);

describe('in a grid', () => {
  const center = box('center', 100, 100);
  const far = box('far', 200, 100);
  const near = box('near', 150, 105);
  const corner = box('corner', 110, 110);
  // Both are equally far up, but shifted sideways by 2 and 1. On a tie the earlier item stays,
  // unless straightness counts.
  const above = [box('left of it', 98, 50, 10), box('nearly above', 101, 50, 10)];

  it.each([
    ['the nearest item in the row', RIGHT, [far, corner, near], {}, 'near'],
    [
      'an item that only touches the row, if bounds are ignored',
      RIGHT,
      [far, corner],
      { ignoresBounds: true },
      'corner',
    ],
    ['the item itself, if there is no other', LEFT, [far, near], {}, 'center'],
    ['the item itself, for other keys', ENTER, [far, near], {}, 'center'],
    ['the first of equally distant items', UP, above, {}, 'left of it'],
    ['the item that is less off to the side', UP, above, { prefersStraight: true }, 'nearly above'],
  ])('finds %s', (_what, keyCode, others, options, found) => {
    expect(KeyboardHandler.getNextNavigable(center, { keyCode }, [center, ...others], options)?.name).toBe(found);
  });

  it('starts with the first item', () => {
    // Without a current item, the key's direction is ignored and list order decides.
    expect(KeyboardHandler.getNextNavigable(undefined, { keyCode: DOWN }, [far, near])?.name).toBe('far');
    expect(KeyboardHandler.getNextNavigable(undefined, { keyCode: DOWN }, [])).toBeUndefined();
  });
});

describe('among packed items', () => {
  const current = centered('current', 100, 100);
  const askew = centered('askew', 150, 150);
  const aside = centered('a little aside', 200, 130);
  const straight = centered('straight', 200, 120);
  // Spans 170 to 270, which leaves a gap of 20 after the current item's right edge at 150.
  const apart = centered('apart', 220, 100);

  it.each([
    ['the item that is least off to the side', [askew, aside], 'a little aside'],
    ['the item straight ahead', [aside, straight, askew], 'straight'],
    ['a touching item rather than a separate one', [apart, askew], 'askew'],
    ['a separate item, if none touches', [apart], 'apart'],
    ['the item itself, if none is ahead', [centered('behind', 0, 100)], 'current'],
  ])('finds %s', (_what, others, found) => {
    // The current item must be in the list, because items at distance 0 count only after it.
    const item = KeyboardHandler.getNextAdjacentNavigable(current, { keyCode: RIGHT }, [current, ...others]);
    expect(item?.name).toBe(found);
  });

  it('moves on through items at the same position, but not back', () => {
    const twin = centered('twin', 100, 100);
    const next = (from: Box) =>
      KeyboardHandler.getNextAdjacentNavigable(from, { keyCode: RIGHT }, [current, twin])?.name;
    expect([next(current), next(twin)]).toEqual(['twin', 'twin']);
  });
});
