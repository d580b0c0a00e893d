/*
 * Checks the ring layout and the sector geometry with plain numbers, without a component or a
 * scene. A minimal tree node records the values that layoutSunburst assigns, so that they can be
 * compared with fractions of a circle.
 */
import { expect, test } from 'vitest';
import { contains, createPathCmd, normalizedRadToDeg } from './sector.ts';
import { getTotalRadius, layoutSunburst, type RadialNode } from './sunburstLayout.ts';

class Node implements RadialNode<Node> {
  layoutParams: readonly number[] | undefined;

  constructor(
    readonly size: number,
    readonly children: readonly Node[] = [],
    readonly isOpen = true,
  ) {}

  getSize = () => this.size;
  getChildNodes = () => this.children;
  isDisclosed = () => this.isOpen;
  __getRadius = () => 1;
  setLayoutParams = (...params: readonly number[]) => {
    this.layoutParams = params;
  };
}

const quarter = Math.PI / 2;

// The starts are listed by the position of the child in the tree, not by the order around the
// circle. Sorted, the child of size 2 starts at 0 although it is third in the list.
test.each([
  ['in their order', {}, [0, quarter, 2 * quarter]],
  ['with the largest first', { isSorted: true }, [2 * quarter, 3 * quarter, 0]],
  ['from right to left', { isRightToLeft: true }, [3 * quarter, 2 * quarter, 0]],
])('divides the circle among the children, %s', (_name, order, starts) => {
  // Its child must not add a ring, which is why the total radius is 2 and not 3.
  const closed = new Node(1, [new Node(1)], false);
  // The positive sizes 1, 1 and 2 add up to 4, so they get a quarter, a quarter and a half. Sizes
  // of 0 and below get no layout.
  const root = new Node(4, [closed, new Node(1), new Node(2), new Node(0), new Node(-1)]);
  expect(getTotalRadius(root)).toBe(2);
  layoutSunburst(50, root, 0, 4 * quarter, { isSorted: false, isRightToLeft: false, ...order });
  const extents = [quarter, quarter, 2 * quarter];
  expect(root.children.map(({ layoutParams }) => layoutParams)).toEqual([
    ...starts.map((start, index) => [50, 100, start, extents[index]]),
    undefined,
    undefined,
  ]);
  expect(closed.children[0]?.layoutParams).toBeUndefined();
});

test('draws a sector as part of a ring, and a full ring with its hole', () => {
  const sector = { inner: 10, outer: 20, start: -quarter, extent: quarter };
  // The points are at radius 14.1 within the angle, at radius 2.8 in the hole, and at radius 14.1
  // outside the angle.
  expect([contains(sector, 10, -10), contains(sector, 2, -2), contains(sector, 10, 10)]).toEqual([true, false, false]);
  expect(createPathCmd(sector).match(/[A-Z]/g)?.join('')).toBe('MALAZ');
  // An extent that misses the full turn by a rounding error has to be drawn like a full ring.
  for (const extent of [4 * quarter, 4 * quarter - 1e-9]) {
    expect(
      createPathCmd({ ...sector, extent })
        .match(/[A-Z]/g)
        ?.join(''),
    ).toBe('MAAMAAZ');
  }
  expect(normalizedRadToDeg(-quarter)).toBe(270);
});
