/*
 * Chooses where the nodes and links of a diagram come from: a combined source in `data`, a node
 * provider in `nodeData`, or the arrays in the options, in that order. Only the last case is
 * certain to return directly; the others hand over to the loaders, which ask back whether a node
 * is open and fetch children when needed.
 */
import type { Id } from '../plx/component/contract.ts';
import { DataProviderFeatureChecker } from '../providers/featureChecker.ts';
import { KeySetImpl } from '../providers/keys/keySet.ts';
import type { DiagramNodeOptions, DiagramOptions } from './diagramOptions.ts';
import { type DiagramContent, loadContent, loadFromSource } from './loading.ts';

/** True if the node has children, or if that isn't known yet. */
export function isContainer(node: DiagramNodeOptions, { data, nodeData }: DiagramOptions): boolean {
  // Inline children decide first: an empty array means a leaf, whatever the source would say.
  if (node.nodes) return node.nodes.length > 0;
  // Only an exact 0 means a leaf, so a negative count still marks a container.
  if (data) return data.getChildCount(node) !== 0;
  const isTree = DataProviderFeatureChecker.isTreeDataProvider(nodeData);
  return isTree && nodeData.getChildDataProvider(node.id) !== null;
}

async function fetchChildren(
  node: DiagramNodeOptions,
  { nodeData, _fetchDataHandler: fetch }: DiagramOptions,
): Promise<{ readonly nodes: readonly DiagramNodeOptions[] }> {
  // Without a provider or a fetch handler, or if the result isn't an array, the node simply gets
  // no children.
  const nodes = nodeData && fetch ? await fetch(nodeData, new KeySetImpl([node.id]), undefined, node.id) : [];
  return { nodes: Array.isArray(nodes) ? nodes : [] };
}

/** Returns the nodes and links to draw. Returns a promise only if some of them have to be loaded. */
export function getContent(
  options: DiagramOptions,
  isOpen: (id: Id) => boolean,
): DiagramContent | Promise<DiagramContent> {
  const { data, nodeData, nodes = [], links = [], promotedLinkBehavior: behavior } = options;
  if (data) return loadFromSource(data, { isOpen, loadsLinkEnds: behavior !== 'none' });
  if (!nodeData) return { nodes, links };
  return loadContent(
    { nodes, links },
    {
      isOpen,
      loadsLinkEnds: behavior !== 'none' && behavior !== 'lazy',
      mayHaveChildren: (node) => isContainer(node, options),
      loadChildren: (node) => fetchChildren(node, options),
    },
  );
}
