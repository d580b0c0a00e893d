/*
 * Checks which containers loadFromSource() requests and what remains when a request fails. A
 * mocked childData callback answers from a small fixed tree and records its calls, from which the
 * tests read the order of the requests.
 */
import { expect, it, vi } from 'vitest';
import { JsonDiagramDataSource, type JsonDiagramNode } from '../ids/kxjsondiagramdatasource.ts';
import { loadFromSource } from './loading.ts';

/**
 * Nodes with an empty nodes list count as loaded and are not requested. A, B and a have no list,
 * so they can be.
 */
const childNodesById: Readonly<Record<string, readonly JsonDiagramNode[]>> = {
  A: [{ id: 'a' }, { id: 'a2', nodes: [] }],
  a: [{ id: 'deep', nodes: [] }],
  B: [{ id: 'b', nodes: [] }],
};

function createSource(links: readonly { id: number; startNode: string; endNode: string }[]) {
  const childData = vi.fn(async (parent?: JsonDiagramNode) =>
    parent ? { nodes: childNodesById[String(parent.id)] ?? [] } : { nodes: [{ id: 'A' }, { id: 'B' }], links },
  );
  return { source: new JsonDiagramDataSource(undefined, { childData }), childData };
}

const isClosed = () => false;

it.each([
  ['nothing if both ends of all links are known', 'B', []],
  ['level by level, until the last end of a link is found', 'deep', ['A', 'B', 'a']],
] as const)('loads the content of closed containers: %s', async (_, endNode, loaded) => {
  const { source, childData } = createSource([{ id: 1, startNode: 'A', endNode }]);
  const content = await loadFromSource(source, { isOpen: isClosed, loadsLinkEnds: true });
  // The first call has no parent and fetches the top level, so it is skipped. For the link to
  // deep, A and B are requested together, then a, whose answer contains deep.
  expect(childData.mock.calls.slice(1).map(([parent]) => parent?.id)).toEqual(loaded);
  expect(content.nodes[0]?.nodes?.length ?? 0).toBe(loaded.length > 0 ? 2 : 0);
});

it('loads the other containers if one fails to load', async () => {
  const { source, childData } = createSource([]);
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const answer = childData.getMockImplementation();
  childData.mockImplementation((parent) => {
    return parent?.id === 'A' || !answer ? Promise.reject(new Error('offline')) : answer(parent);
  });
  const { nodes } = await loadFromSource(source, { isOpen: () => true, loadsLinkEnds: false });
  const [first, second] = nodes;
  // A stays without a nodes list, while B still gets its child from the same round of requests.
  expect(first).toEqual({ id: 'A' });
  expect(second).toMatchObject({ id: 'B', nodes: [{ id: 'b', nodes: [] }] });
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});
