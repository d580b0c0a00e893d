/*
 * Drags nodes of `NestedTree` instances in a page with a simulated finger and checks where they
 * end up. `show` builds a tree from the markup that `node` makes and records it for cleanup,
 * `drag` long-presses a node, moves it and leaves the finger down, and `outline` turns the
 * resulting lists into a short string. Lifting the finger drops the nodes and removes the marker,
 * so the marker has to be checked before that. Timers are faked, so tests advance them for
 * anything that waits.
 */
import { putFingerDown, useTestPage } from 'kxs/kxtestpage';
import { NestedTree, type TreeDropDetail } from 'kxs/kxtree';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

const page = useTestPage();
let trees: NestedTree[] = [];

beforeEach(() => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));

afterEach(() => {
  for (const tree of trees) tree.destroy();
  trees = [];
  vi.useRealTimers();
});

/**
 * Names double as element ids, so they must differ among the trees that one test shows.
 */
const node = (name: string, ...children: readonly string[]) =>
  `<li id="${name}"><a>${name}</a>${children.length > 0 ? `<ul>${children.join('')}</ul>` : ''}</li>`;

function show(dnd: unknown, ...nodes: readonly string[]): NestedTree {
  const element = document.createElement('div');
  element.innerHTML = `<ul>${nodes.join('')}</ul>`;
  // The minimum height gives an empty tree an area to drop on, and `flow-root` keeps the margins
  // of the list inside the element.
  Object.assign(element.style, { display: 'flow-root', minHeight: '40px' });
  for (const each of element.querySelectorAll('a')) Object.assign(each.style, { display: 'block', height: '24px' });
  page.host.append(element);
  const tree = new NestedTree(element, { dnd });
  trees.push(tree);
  return tree;
}

/** Starts a drag with a long press on a node, and moves it to another element. */
function drag(name: string, to: Element, heightShare = 0.5) {
  const from = page.find(`#${name} > a`);
  const finger = putFingerDown(from);
  vi.advanceTimersByTime(350);
  finger.move(from, 0.5, 1.5);
  finger.move(to, 0.5, heightShare);
  return finger;
}

/** Returns an outline such as "Cork(Mallow) Kerry". */
const outlineOf = (list: Element): string =>
  [...list.children]
    .map((each) => {
      const below = each.querySelector(':scope > ul');
      return each.id + (below ? `(${outlineOf(below)})` : '');
    })
    .join(' ');
const outline = ({ list }: NestedTree) => outlineOf(list);
const cork = node('Cork', node('Mallow'), node('Youghal'));

it('moves nodes before, after and into others, but never into themselves', () => {
  const tree = show({ reorder: 'enable' }, cork, node('Kerry'), node('Clare'));
  // Each drag starts from the order that the previous one left. On a 24 px row, the shares 0.1,
  // 0.5 and 0.9 mean before, inside and after. The last drag aims Cork at its own child, so
  // nothing moves.
  const seen = [
    ['Clare', '#Kerry > a', 0.1],
    ['Clare', '#Cork > a', 0.5],
    ['Kerry', '#Mallow > a', 0.9],
    ['Cork', '#Youghal > a', 0.5],
  ].map(([name, to, share]) => {
    const finger = drag(`${name}`, page.find(`${to}`), Number(share));
    const isMarked = document.querySelector('.kx-tree-drop-marker') !== null;
    finger.lift();
    return [outline(tree), isMarked];
  });
  expect(seen).toEqual([
    ['Cork(Mallow Youghal) Clare Kerry', true],
    ['Cork(Mallow Youghal Clare) Kerry', true],
    ['Cork(Mallow Kerry Youghal Clare)', true],
    ['Cork(Mallow Kerry Youghal Clare)', false],
  ]);
  expect(document.querySelector('.kx-tree-drop-marker')).toBeNull();
});

it("drops a node on the row at the pointer's height if the pointer is beside or below the rows", () => {
  const tree = show({ reorder: 'enable' }, cork, node('Kerry'), node('Clare'));
  // First the pointer is in the indent of Cork's list, at 0.4 of its two rows. That's about 19 of
  // 48 px, in the lower part of Mallow, so Kerry lands after it. Then the pointer is below the
  // last row, which counts as the bottom of Clare.
  const seen = (
    [
      [page.find('#Cork > ul'), 0.01, 0.4],
      [tree.element, 0.5, 0.99],
    ] as const
  ).map(([beside, x, y]) => {
    const finger = drag('Kerry', page.find('#Cork > a'));
    finger.move(beside, x, y);
    finger.lift();
    return outline(tree);
  });
  expect(seen).toEqual(['Cork(Mallow Kerry Youghal) Clare', 'Cork(Mallow Youghal) Clare Kerry']);
});

it('moves all selected nodes together, and expands collapsed nodes under the pointer', () => {
  const tree = show({ reorder: 'enable' }, cork, node('Kerry'), node('Clare'));
  // Pressing a selected node drags the whole selection. Pressing any other node would drag just
  // that one.
  for (const name of ['Kerry', 'Clare']) page.find(`#${name}`).classList.add('kx-selected');
  const finger = drag('Clare', page.find('#Cork > a'));
  vi.advanceTimersByTime(500);
  expect(page.find('#Cork').className).toContain('kx-tree-open');
  finger.lift();
  expect(outline(tree)).toBe('Cork(Mallow Youghal Kerry Clare)');
});

it('lets the application insert nodes from another tree, even into an empty one', () => {
  const drops: unknown[] = [];
  // `reorder` is false because the nodes come from another tree. This callback inserts nothing, so
  // the outlines stay as they were.
  const drop = (_event: Event, { reference, position, reorder }: TreeDropDetail) =>
    drops.push([reference?.id, position, reorder]);
  const acceptingTowns = { reorder: 'enable', drop: { node: { drop, dataTypes: 'text/towns' } } };
  show({ drag: { node: { dataTypes: 'text/towns' } } }, cork);
  const [full, empty, closed] = [
    show(acceptingTowns, node('Kerry')),
    show(acceptingTowns),
    show({ reorder: 'enable' }, node('Clare')),
  ];
  drag('Cork', page.find('#Kerry > a'), 0.1).lift();
  const finger = drag('Cork', empty.element);
  // Entering the empty tree has added a placeholder, which is now the target. It isn't reported as
  // a reference, hence `undefined` with the position `first`.
  finger.move(empty.list.firstElementChild ?? empty.element);
  finger.lift();
  drag('Cork', page.find('#Clare > a'), 0.1).lift();
  expect(drops).toEqual([
    ['Kerry', 'before', false],
    [undefined, 'first', false],
  ]);
  expect([full, empty, closed].map(outline)).toEqual(['Kerry', '', 'Clare']);
});

it('lets the application refuse a position, a drag, or all drags', () => {
  // Returning true refuses the position, because the callback neither returns false nor prevents
  // the event's default action.
  const refusing = show({ reorder: 'enable', drop: { node: { dragOver: () => true } } }, node('Cork'), node('Sligo'));
  const finger = drag('Sligo', page.find('#Cork > a'), 0.1);
  expect(document.querySelector('.kx-tree-drop-marker')).toBeNull();
  finger.lift();
  expect(outline(refusing)).toBe('Cork Sligo');
  const dragStart = vi.fn(() => false);
  const tree = show({ reorder: 'enable', drag: { node: { dragStart } } }, node('Kerry'), node('Clare'));
  drag('Clare', page.find('#Kerry > a'), 0.1).lift();
  expect([outline(tree), dragStart.mock.calls.length]).toEqual(['Kerry Clare', 1]);
  // A value that isn't an object is replaced with one that disables reordering, and the nodes lose
  // their `draggable` attribute.
  tree.options.dnd = 'none';
  tree.applyOptions();
  expect([tree.options.dnd, tree.element.querySelector('[draggable]')]).toEqual([{ reorder: 'disable' }, null]);
});
