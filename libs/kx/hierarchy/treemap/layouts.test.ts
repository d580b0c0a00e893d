/*
 * Checks both treemap layouts against exact pixel rectangles. A small node class records the box
 * that a layout assigns to it, and each test builds a tree, runs one layout and compares the
 * recorded boxes in the original order of the children.
 */
import { expect, test } from 'vitest';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { type LaidOutNode, type LaidOutTree, SliceAndDiceLayout, SquarifiedLayout } from './layouts.ts';

type Box = readonly [x: number, y: number, width: number, height: number];

class Node implements LaidOutNode<Node> {
  box: Box | undefined;

  constructor(
    readonly size: number,
    readonly children: readonly Node[] = [],
    readonly depth = 1,
  ) {}

  getSize = () => this.size;
  getDepth = () => this.depth;
  getChildNodes = () => this.children;

  /**
   * Keeps to the contract of the layouts: a node without extent returns undefined, and its box
   * stays undefined.
   */
  setLayoutParams(...box: Box): Rectangle | undefined {
    if (box[2] <= 0 || box[3] <= 0) return undefined;
    this.box = box;
    return new Rectangle(...box);
  }
}

const tree: LaidOutTree = { groupGaps: 'outer', isSorted: false, isRightToLeft: false, maxDepth: 1 };
const treeOf = (sizes: readonly number[]) =>
  new Node(
    1,
    sizes.map((size) => new Node(size)),
    0,
  );
const boxes = ({ children }: Node) => children.map(({ box }) => box);

// In the first case the sizes add up to 24 on 240000 pixels, so one unit is 10000. The two sixes
// fill a column 120000 / 400 = 300 wide, each 200 high, with the later one on top because equal
// sizes are placed last first. Nodes of size 0 or less get no box.
test.each<[sizes: number[], width: number, height: number, expected: (Box | undefined)[]]>([
  [
    [6, 6, 4, 3, 2, 2, 1],
    600,
    400,
    [
      [0, 200, 300, 200],
      [0, 0, 300, 200],
      [300, 0, 171, 233],
      [471, 0, 129, 233],
      [420, 233, 120, 167],
      [300, 233, 120, 167],
      [540, 233, 60, 167],
    ],
  ],
  [
    [1, 1, 2],
    100,
    50,
    [
      [75, 0, 25, 50],
      [50, 0, 25, 50],
      [0, 0, 50, 50],
    ],
  ],
  [[1, 0, -2, 1], 100, 50, [[50, 0, 50, 50], undefined, undefined, [0, 0, 50, 50]]],
  [[0, 0], 100, 50, [undefined, undefined]],
])('packs %j into shapes close to squares', (sizes, width, height, expected) => {
  const root = treeOf(sizes);
  new SquarifiedLayout<Node>(tree).layout(root, new Rectangle(0, 0, width, height), false);
  expect(boxes(root)).toEqual(expected);
});

// The sizes 1 and 2 divide the width of 300 into 100 and 200.
test.each<[string, Partial<LaidOutTree>, Box[]]>([
  [
    'in the order of the nodes',
    {},
    [
      [0, 0, 100, 100],
      [100, 0, 200, 100],
    ],
  ],
  [
    'from right to left',
    { isRightToLeft: true },
    [
      [200, 0, 100, 100],
      [0, 0, 200, 100],
    ],
  ],
  [
    'with the largest first',
    { isSorted: true },
    [
      [200, 0, 100, 100],
      [0, 0, 200, 100],
    ],
  ],
])('places slices %s', (_name, settings, expected) => {
  const root = treeOf([1, 2]);
  new SliceAndDiceLayout<Node>({ ...tree, ...settings }, true).layout(root, new Rectangle(0, 0, 300, 100), false);
  expect(boxes(root)).toEqual(expected);
});

test('keeps groups apart, and alternates the direction of the slices', () => {
  const leaves = [new Node(1, [], 2), new Node(1, [], 2)];
  const root = new Node(2, [new Node(1, leaves), new Node(1)], 0);
  const area = new Rectangle(0, 0, 200, 100);
  new SliceAndDiceLayout<Node>({ ...tree, groupGaps: 'all', maxDepth: 2 }, true).layout(root, area, true);
  // Levels 0 and 1 lose 2 pixels on each side: the root is 200 - 4 = 196 wide, and its halves of
  // 98 shrink to 94. The leaves at level 2 have no gap, so they divide the height of 92 into 46
  // each.
  expect([root.box, ...boxes(root), ...leaves.map(({ box }) => box)]).toEqual([
    [2, 2, 196, 96],
    [4, 4, 94, 92],
    [102, 4, 94, 92],
    [4, 4, 94, 46],
    [4, 50, 94, 46],
  ]);
});
