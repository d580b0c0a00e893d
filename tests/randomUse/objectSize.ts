import type { CDPSession } from 'playwright';

interface HeapSnapshot {
  readonly snapshot: {
    readonly meta: { readonly node_fields: readonly string[]; readonly node_types: readonly [readonly string[]] };
  };
  /** The fields of all nodes, one node after another. */
  readonly nodes: readonly number[];
}

/**
 * Returns the total size of all JavaScript objects in kilobytes, without the browser's own objects and compiled code.
 * The browser compiles more functions with each round, because the user's actions meet other data.
 */
export async function measureObjects(devtools: CDPSession): Promise<number> {
  const chunks: string[] = [];
  const add = ({ chunk }: { readonly chunk: string }) => void chunks.push(chunk);
  devtools.on('HeapProfiler.addHeapSnapshotChunk', add);
  await devtools.send('HeapProfiler.takeHeapSnapshot');
  devtools.off('HeapProfiler.addHeapSnapshotChunk', add);
  const { snapshot, nodes }: HeapSnapshot = JSON.parse(chunks.join(''));
  const { node_fields: fields, node_types: nodeTypes } = snapshot.meta;
  const [types] = nodeTypes;
  const [type, size] = [fields.indexOf('type'), fields.indexOf('self_size')];
  const others = [types.indexOf('code'), types.indexOf('native')];
  let total = 0;
  for (let node = 0; node < nodes.length; node += fields.length) {
    if (!others.includes(nodes[node + type] ?? -1)) total += nodes[node + size] ?? 0;
  }
  return Math.round(total / 1024);
}
