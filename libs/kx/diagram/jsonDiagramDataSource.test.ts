/*
 * Checks when the data source calls `childData`, and where the loaded nodes and links end up. A
 * mock counts the requests, so each test can tell stored data from a new request.
 */
import { expect, it, vi } from 'vitest';
import type { DiagramChange } from '../ids/kxdatasource-common.ts';
import { type JsonDiagramData, JsonDiagramDataSource, type JsonDiagramNode } from '../ids/kxjsondiagramdatasource.ts';

it('loads the content of a container only once, on the first request', async () => {
  // A missing list means that the children are unknown, while the empty list below means that
  // there are none.
  const closed: JsonDiagramNode = { id: 'team' };
  const empty: JsonDiagramNode = { id: 'nobody', nodes: [] };
  const links = [{ id: 1, startNode: 'team', endNode: 'nobody' }];
  const loaded = { nodes: [{ id: 'a' }], links: [{ id: 2, startNode: 'a', endNode: 'nobody' }] };
  const childData = vi.fn(async () => loaded);
  const source = new JsonDiagramDataSource({ nodes: [closed, empty], links }, { childData });
  const events: DiagramChange[] = [];
  source.on('add', (change) => void events.push(change));

  // This call also registers the original nodes by id. Without it, the children would later be
  // stored in a copy instead of `closed`.
  expect(await source.getData()).toBe(source.data);
  expect([source.getChildCount(), source.getChildCount(closed), source.getChildCount(empty)]).toEqual([-1, -1, 0]);
  expect(await source.getData(empty)).toEqual({ nodes: [] });
  // The diagram passes copies of the node, and asks twice before the answer arrives.
  const answers = await Promise.all([source.getData({ ...closed }), source.getData({ ...closed })]);
  expect(answers).toEqual([loaded, loaded]);
  expect(childData).toHaveBeenCalledOnce();
  expect([closed.nodes, source.data?.links]).toEqual([loaded.nodes, [...links, ...loaded.links]]);
  expect(events).toEqual([{ data: loaded, parentId: 'team', index: 0 }]);
  // Nodes come from the registered parent. The loaded links aren't repeated here, since they were
  // added to the top level.
  expect(await source.getData({ id: 'team' })).toEqual({ nodes: loaded.nodes });
  expect(childData).toHaveBeenCalledOnce();
});

it('loads the top level if it was created without data, and retries a failed request on the next call', async () => {
  expect(await new JsonDiagramDataSource().getData()).toBeUndefined();
  expect(new JsonDiagramDataSource().getChildCount({ id: 1 })).toBe(0);
  const childData = vi.fn(async (): Promise<JsonDiagramData> => ({ nodes: [{ id: 1 }] }));
  childData.mockRejectedValueOnce(new Error('offline'));
  const source = new JsonDiagramDataSource(undefined, { childData });
  await expect(source.getData()).rejects.toThrow('offline');
  // The failed request is no longer pending, so this call starts the second one. The call after it
  // is answered from the stored data, which keeps the count at 2.
  await source.getData();
  expect(await source.getData()).toEqual({ nodes: [{ id: 1 }] });
  expect(childData).toHaveBeenCalledTimes(2);
});
