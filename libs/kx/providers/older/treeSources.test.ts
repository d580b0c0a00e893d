/*
 * Tests the tree sources for nested records and for collections, and the flattened views that show
 * a tree as rows of a table or a grid. Most tests fetch nodes or rows, change the tree or its
 * expanded nodes, and compare the keys with the expected order. Each test creates its own source.
 * Several sources start from the same records, so moving nodes in one test must leave these
 * records as they are.
 */
import { expect, test, vi } from 'vitest';
import { CollectionTreeDataSource } from '../../ids/kxcollectiontreedatasource.ts';
import { FlattenedTreeDataGridDataSource } from '../../ids/kxflattenedtreedatagriddatasource.ts';
import { FlattenedTreeDataSource } from '../../ids/kxflattenedtreedatasource.ts';
import { FlattenedTreeTableDataSource } from '../../ids/kxflattenedtreetabledatasource.ts';
import { type JsonNodeInput, JsonTreeDataSource } from '../../ids/kxjsontreedatasource.ts';
import { Collection, type SyncFunction } from '../../ids/kxmodel.ts';
import { fetchNodes, type NodeSet } from './treeContract.ts';

/**
 * Only "a" and its descendants have an id. The other two top nodes appear as "rid_1" and "rid_2"
 * in the expectations. An empty list of children still makes "rid_1" a parent, while "rid_2" has
 * no list and is a leaf.
 */
const json: readonly JsonNodeInput[] = [
  { id: 'a', children: [{ id: 'a1', children: [{ id: 'a11' }] }, { id: 'a2' }] },
  { attr: { name: 'b' }, children: [] },
  { title: 'c' },
];

const summarize = (nodes: NodeSet) =>
  Array.from({ length: nodes.getCount() }, (_, index) => {
    // Metadata is indexed from the node's first child, so the start of the range has to be added.
    const { key, leaf, depth } = nodes.getMetadata(index + nodes.getStart());
    return [key, leaf, depth];
  });

test('nested records work as a tree: nodes without an id get one, and nodes can be moved', async () => {
  const tree = new JsonTreeDataSource(json);
  const top = async () => summarize(await fetchNodes(tree, null));
  expect(await top()).toEqual([
    ['a', false, 1],
    ['rid_1', false, 1],
    ['rid_2', true, 1],
  ]);
  // Keeps messages that the moves may log out of the test output.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // A node can't move into its own descendant. If this took "a" away from the top level, only two
  // nodes would be left there instead of three.
  tree.move('a', 'a11', 'inside');
  tree.move('a', null, 'first');
  expect(await top()).toHaveLength(3);
  tree.move('a1', 'rid_2', 'before');
  expect(await top()).toEqual([
    ['a', false, 1],
    ['rid_1', false, 1],
    ['a1', false, 1],
    ['rid_2', true, 1],
  ]);
  // The child moves along with "a1" and now has depth 2, one more than its parent on the top
  // level.
  expect(summarize(await fetchNodes(tree, 'a1'))).toEqual([['a11', true, 2]]);
  log.mockRestore();
});

test('collections work as a tree, in which a parent is found on any level', async () => {
  // Children extend the id of their parent by 1 or 2, so "y" leads to "y1" and "y2", and "y12" to
  // "y121" and "y122".
  const childCollectionCallback = (_: Collection, model: { id: unknown }) =>
    new Collection([1, 2].map((index) => ({ id: `${model.id}${index}` })));
  const tree = new CollectionTreeDataSource({
    root: new Collection([{ id: 'x' }, { id: 'y' }]),
    childCollectionCallback,
    // Ends the otherwise endless tree: "y12" has three characters and is a parent, "y121" has four
    // and is a leaf.
    parseMetadata: (model) => ({ key: model.id, leaf: String(model.id).length > 3 }),
  });
  // Asks for a deep node without fetching "y" and "y1" first, so the source has to find the parent
  // by itself. The fourth level has depth 3 here, whereas top nodes of the nested records have
  // depth 1.
  expect(summarize(await fetchNodes(tree, 'y12'))).toEqual([
    ['y121', true, 3],
    ['y122', true, 3],
  ]);
  // The reason of the rejection is the unknown key itself.
  await expect(fetchNodes(tree, 'z')).rejects.toBe('z');
});

test('all pages of children are fetched', async () => {
  const sync: SyncFunction = (_method, target, options) => {
    const { searchParams } = new URL(target.GetCollectionFetchUrl?.(options) ?? '', 'http://crm.test');
    // The simulated server never sends more than three items, even if a larger limit is requested.
    // A missing offset counts as 0.
    const [offset, limit] = [Number(searchParams.get('offset')), Math.min(Number(searchParams.get('limit') ?? 3), 3)];
    // There are eight items in total. Offsets 0, 3 and 6 give 3, 3 and 2 items, and the last
    // answer reports that no more follow.
    const items = Array.from({ length: Math.min(limit, 8 - offset) }, (_, index) => ({ id: offset + index }));
    options.success({ items, offset, limit, count: items.length, hasMore: offset + items.length < 8 });
    return undefined;
  };
  const tree = new CollectionTreeDataSource({
    root: new Collection(undefined, { url: '/items', sync }),
    childCollectionCallback: () => null,
    parseMetadata: ({ id }) => ({ key: id, leaf: true }),
  });
  const nodes = await new Promise<NodeSet>((resolve, error) =>
    tree.fetchDescendants(null, { success: resolve, error }),
  );
  expect(summarize(nodes).map(([key]) => key)).toEqual([0, 1, 2, 3, 4, 5, 6, 7]);
});

const keysIn = (rows: readonly { readonly key: unknown }[]) => rows.map(({ key }) => key);

test('rows can be expanded and collapsed, in a table and in a grid', async () => {
  const tree = new JsonTreeDataSource(json);
  // "a1" is expanded while its parent is still collapsed, so its child stays hidden at first.
  // Opening "a" then has to add "a1", "a11" and "a2" together.
  const view = new FlattenedTreeDataSource(tree, { expanded: ['a1'] });
  const table = new FlattenedTreeTableDataSource(view);
  const grid = new FlattenedTreeDataGridDataSource(view, { columns: ['id'] });
  const [added, changed] = [vi.fn(), vi.fn()];
  table.on('add', added);
  grid.on('change', changed);
  expect((await table.fetch({ startIndex: 0, pageSize: 9 })).keys).toEqual(['a', 'rid_1', 'rid_2']);
  const events: unknown[] = [];
  table.on('expand', ({ rowKey }) => events.push(`${rowKey} opens`));
  table.on('collapse', ({ rowKey }) => events.push(`${rowKey} closes`));
  await table.expand('a');
  expect(added.mock.calls[0]?.[0]).toMatchObject({ keys: ['a1', 'a11', 'a2'], indexes: [1, 2, 3] });
  expect(changed.mock.calls[0]?.[0]).toMatchObject({
    operation: 'insert',
    keys: [{ row: 'a1' }, { row: 'a11' }, { row: 'a2' }],
  });
  expect(await grid.indexes({ row: 'a2', column: 'id' })).toEqual({ row: 3, column: 0 });
  // Row 2 is "a11". The table gives it depth 2, counting the top level as 0.
  expect([table._getMetadata(2), view.getAncestors('a11')]).toEqual([
    expect.objectContaining({ state: 'leaf', depth: 2 }),
    ['a', 'a1'],
  ]);
  await table.collapse('a');
  expect(events).toEqual(['a opens', 'a closes']);
  expect((await table.fetch({ startIndex: 0 })).keys).toEqual(['a', 'rid_1', 'rid_2']);
  const refreshed = vi.fn();
  table.on('refresh', refreshed);
  // Deliberately not awaited: the move below happens while this request is pending, and its answer
  // must already have the new order.
  const rowsAfterMove = view.fetchRows(0, 9);
  tree.move('rid_2', 'a', 'before');
  // Checked without waiting, so the event has to be sent during the move itself.
  expect(refreshed).toHaveBeenCalledOnce();
  expect([keysIn(await rowsAfterMove), (await table.fetch({ startIndex: 0 })).keys]).toEqual([
    ['rid_2', 'a', 'rid_1'],
    ['rid_2', 'a', 'rid_1'],
  ]);
});

test('rows arrive even if the tree changes during each request, and the next fetch returns the latest ones', async () => {
  const tree = new JsonTreeDataSource(json);
  const view = new FlattenedTreeDataSource(tree, { expanded: ['a'] });
  // Bound before the spy replaces the method, so that the replacement can still call the real one.
  const fetch = tree.fetchChildren.bind(tree);
  const spy = vi.spyOn(tree, 'fetchChildren').mockImplementation((...request) => {
    // Moves "a2" to the top level, and back.
    const isInside = tree.getChildCount('a') === 2;
    // The microtask runs after the current synchronous code, and thus after the request has been
    // passed on.
    queueMicrotask(() => tree.move('a2', 'a', isInside ? 'after' : 'inside'));
    fetch(...request);
  });
  const keys = keysIn(await view.fetchRows(0, 9));
  // The order depends on when the moves take effect, so this only checks that no row appears
  // twice.
  expect(new Set(keys).size).toBe(keys.length);
  await view.expand('a1');
  spy.mockRestore();
  // "a2" may be in either place by now. This move gives it a fixed one, which makes the exact
  // order below predictable.
  tree.move('a2', 'a', 'before');
  expect(keysIn(await view.fetchRows(0, 9))).toEqual(['a2', 'a', 'a1', 'a11', 'rid_1', 'rid_2']);
});

/** Returns the expected rows, computed in the simplest way. */
function flatten(nodes: readonly JsonNodeInput[], isOpen: (key: unknown) => boolean): unknown[] {
  return nodes.flatMap(({ id, children = [] }) => [id, ...(isOpen(id) ? flatten(children, isOpen) : [])]);
}

// Each inner array is a list of arguments, so the first case passes an empty array and the second
// the string.
test.each([[[] as unknown[]], ['all' as const]])(
  'the rows match the tree, whatever is expanded and collapsed (%j)',
  async (expanded) => {
    // Depths 0 to 5 give 1,365 nodes for each of the two roots, far more than the 200 rows that
    // the view may hold. Four children also exceed the fetch size of 3.
    const createNode = (id: string, depth: number): JsonNodeInput => ({
      id,
      ...(depth < 5 && { children: Array.from({ length: 4 }, (_, index) => createNode(`${id}.${index}`, depth + 1)) }),
    });
    const nodes = [createNode('0', 0), createNode('1', 0)];
    const view = new FlattenedTreeDataSource(new JsonTreeDataSource(nodes), { expanded, fetchSize: 3, maxCount: 200 });
    // A fixed seed makes each run take the same steps, so a failure can be repeated. The first
    // value is 7 * 16,807 = 117,649, which gives 169 for a limit of 220, so the first fetch asks
    // for 170 rows.
    let seed = 7;
    const random = (limit: number) => {
      seed = (seed * 16_807) % 2_147_483_647;
      return seed % limit;
    };
    for (let step = 0; step < 300; step++) {
      const rows = await view.fetchRows(0, 1 + random(220));
      const expected = flatten(nodes, (key) => view.isExpanded(key)).slice(0, 200);
      // The view may have loaded only part of the rows, so they are compared with an equally long
      // start of the expected ones.
      expect(keysIn(view.rows)).toEqual(expected.slice(0, view.rows.length));
      expect(view.rows.length).toBeLessThanOrEqual(200);
      const { key, leaf } = rows[random(rows.length)] ?? {};
      if (leaf) continue;
      await (view.isExpanded(key) ? view.collapse(key) : view.expand(key));
    }
  },
);
