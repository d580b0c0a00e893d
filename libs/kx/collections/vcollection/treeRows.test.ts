/*
 * Checks how the rows of a tree are loaded, hidden and changed by comparing the visible keys as
 * one line of text. Each test wraps plain entries in an observable array and a provider, whose
 * mutations are passed on to the tree. The tree looks up the set of expanded keys whenever it
 * needs it, so a test changes that set first and then calls `open` or `close`.
 */
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { type ObservableArray, observableArray } from 'kxs/kxobservable';
import { describe, expect, it } from 'vitest';
import { TreeRows } from './treeRows.ts';

interface Entry {
  readonly id: string;
  readonly children?: readonly Entry[] | ObservableArray<Entry>;
}

const leaves = (name: string, count: number): Entry[] =>
  Array.from({ length: count }, (_none, index) => ({ id: `${name}${index + 1}` }));

/**
 * `size` is the number of rows in a block of each level, not the number shown.
 */
function read(entries: readonly Entry[], expanded: Set<unknown>, size = 4) {
  const rows = observableArray(entries);
  const provider = new ArrayTreeDataProvider<object>(rows, { keyAttributes: 'id' });
  const tree = new TreeRows(provider, { size }, (key) => expanded.has(key));
  provider.addEventListener('mutate', ({ detail }) => tree.apply(detail ?? {}));
  const state = () => `${tree.shown.map(({ metadata }) => metadata.key).join(' ')}${tree.hasMore ? ' ...' : ''}`;
  return { rows, tree, state };
}

describe('the rows of a tree', () => {
  const entries = [
    { id: 'A', children: leaves('a', 5) },
    { id: 'B', children: leaves('b', 2) },
  ];

  it('are loaded in blocks across all levels', async () => {
    const { tree, state } = read(entries, new Set(['A']));
    // Row A counts towards the four, which leaves three for its children. The second call shows
    // only a4, a5 and B, because the tree ends there.
    await tree.showMore(4);
    expect(state()).toBe('A a1 a2 a3 ...');
    await tree.showMore(4);
    expect(state()).toBe('A a1 a2 a3 a4 a5 B');
    expect(tree.shown.map(({ metadata }) => metadata.treeDepth)).toEqual([0, 1, 1, 1, 1, 1, 0]);
  });

  it('that follow an expanded group are hidden until all children of the group are loaded', async () => {
    const expanded = new Set<unknown>();
    const { tree, state, rows } = read(entries, expanded);
    await tree.showMore(4);
    expect(state()).toBe('A B');
    expanded.add('A');
    await tree.open('A', 4);
    expect(state()).toBe('A a1 a2 a3 a4 ...');
    // C comes after B, which is hidden until a5 is shown. C must stay hidden too, or it would
    // appear directly after a4.
    rows.push({ id: 'C' });
    expect(state()).toBe('A a1 a2 a3 a4 ...');
    await tree.showMore(4);
    expect(state()).toBe('A a1 a2 a3 a4 a5 B C');
    expanded.delete('A');
    tree.close();
    expect(state()).toBe('A B C');
  });

  it('are added and removed with their parents', async () => {
    const { tree, state, rows } = read(entries, new Set(['A', 'B']), 20);
    await tree.showMore(20);
    // N isn't expanded, so n1 doesn't appear.
    rows.unshift({ id: 'N', children: leaves('n', 1) });
    expect(state()).toBe('N A a1 a2 a3 a4 a5 B b1 b2');
    rows.splice(1, 1);
    expect(state()).toBe('N B b1 b2');
    rows.splice(1, 1, { id: 'B', children: leaves('b', 3) });
    expect(state()).toBe('N B b1 b2 b3');
  });

  it('that move to another group stay there if the application removes them from the old one later', async () => {
    const [old, target] = [observableArray(leaves('a', 2)), observableArray(leaves('b', 1))];
    const groups = [
      { id: 'A', children: old },
      { id: 'B', children: target },
    ];
    const { tree, state } = read(groups, new Set(['A', 'B']), 20);
    await tree.showMore(20);
    // For a moment a1 is in both groups. The removal that follows must take it out of A only,
    // although both rows have the same key.
    target.push(...old.value.slice(0, 1));
    old.shift();
    expect(state()).toBe('A a2 B b1 a1');
  });
});
