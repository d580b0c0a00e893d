/*
 * Carries one add, remove or change event from a data source into the picture, and then into the
 * records that the layout function sees. The picture comes first: the second step compares its
 * records with the picture to find out what has gone or is new. Containers keep their child list
 * in their own data, so that list is updated along with the drawn nodes.
 */
import type { DiagramChange } from '../providers/older/otherDataSources.ts';
import { styleNode } from './diagramDefaults.ts';
import type { DiagramLinkOptions, DiagramNodeOptions, DiagramOptions } from './diagramOptions.ts';
import type { DiagramPicture } from './items/picture.ts';
import type { DiagramLayouter } from './layouter.ts';

export type ChangeType = 'add' | 'remove' | 'change';
export type Change = DiagramChange<DiagramNodeOptions, DiagramLinkOptions>;

/** Applies a change of the data to the picture. Added nodes appear at the top level if their parent is unknown. */
export function applyDataChange(
  type: ChangeType,
  event: Change,
  picture: DiagramPicture,
  options: DiagramOptions,
): void {
  const { parentId, index, data } = event;
  // Skips added items that the picture already contains: a source also reports data that the diagram itself has just
  // loaded.
  const links = (data.links ?? []).filter(({ id }) => type !== 'add' || !picture.getLinkFor(id));
  const nodes = (data.nodes ?? []).filter(({ id }) => type !== 'add' || !picture.nodes.has(id));
  const parent = parentId === undefined || parentId === null ? undefined : picture.nodes.get(parentId);
  const children = parent?.getData().nodes ?? [];
  if (type === 'add') {
    // An open parent draws the new nodes, while a closed one only takes them into its content. If
    // the parent is known but not drawn, only the parentage is stored, so that links can still end
    // at a visible ancestor.
    if (parent && nodes.length > 0) {
      // Without an index, new children go to the end.
      const insertIndex = index ?? children.length;
      const knownIds = new Set(children.map(({ id }) => id));
      // The source may have added the new nodes to their parent already.
      const added = nodes.filter(({ id }) => !knownIds.has(id));
      // With children a and c and index 1, a new b gives a, b, c. If b is listed already, `added`
      // is empty and the list stays as it is. The picture still receives b, because being listed
      // doesn't mean being drawn.
      const allChildren = [...children.slice(0, insertIndex), ...added, ...children.slice(insertIndex)];
      parent.setData({ ...parent.getData(), nodes: allChildren });
      if (parent.isDisclosed()) picture.addNodes(nodes, parent, index);
      else picture.fillContainer(parent, parent.getData());
    } else if (!parent && picture.isKnown(parentId)) picture.storeParents(nodes, parentId);
    else picture.addNodes(nodes, undefined, index);
    picture.addLinks(links);
  } else if (type === 'change') {
    for (const changedNode of nodes) {
      const node = picture.nodes.get(changedNode.id);
      const knownChildren = node?.getData().nodes;
      const newData = styleNode(changedNode, options);
      // A change without `nodes`, such as a new label, doesn't mean that the container is empty.
      node?.setData(knownChildren && newData.nodes === undefined ? { ...newData, nodes: knownChildren } : newData);
      if (node && !node.isDisclosed()) picture.fillContainer(node, node.getData());
    }
    // A changed link is replaced, since its ends may differ now.
    picture.removeLinks(links);
    picture.addLinks(links);
  } else {
    picture.removeNodes(nodes);
    picture.removeLinks(links);
    if (!parent) return;
    const removed = new Set(nodes.map(({ id }) => id));
    const remaining = children.filter(({ id }) => !removed.has(id));
    parent.setData({ ...parent.getData(), nodes: remaining });
    parent.isContainer = remaining.length > 0;
    // A container that has lost its last child is closed, so that it isn't left open around
    // nothing.
    if (remaining.length === 0) parent.setDisclosed(false);
  }
}

/** Passes the change to the layout function, and updates the layout's records. */
export function updateLayoutContext(
  type: ChangeType,
  event: Change,
  picture: DiagramPicture,
  layouter: DiagramLayouter,
): void {
  const { context } = layouter;
  if (!context) return;
  context.setEventData({ type, data: event });
  const { nodes, links } = event.data;
  const parentRecord = context.getNodeById(event.parentId);
  const parent = picture.nodes.get(event.parentId);
  for (const { id } of nodes ?? []) {
    const record = context.getNodeById(id);
    const node = picture.nodes.get(id);
    // A record without a node in the picture belongs to a removed or hidden node.
    if (record && !node) context.removeNode(record.getParentNode(), record);
    else if (record && node && type === 'change') {
      layouter.updateRecord(record, node);
      record.Reset();
      record.UpdateParentNodes();
    } else if (!record && node && !node.parent) context.addNode(layouter.createNode(node));
  }
  // Comes after the loop, so that the parent is measured with its children already up to date.
  if (parentRecord && parent) {
    parentRecord.Reset();
    parentRecord.UpdateParentNodes();
    layouter.updateRecord(parentRecord, parent);
  }
  // Runs backwards, because removing a link shifts the indexes of those after it.
  for (let index = context.getLinkCount() - 1; index >= 0; index--) {
    const link = context.getLinkByIndex(index);
    if (link && !picture.links.has(link.getId())) context.removeLink(link);
  }
  for (const { id } of links ?? []) {
    const link = picture.getLinkFor(id);
    const old = link && context.getLinkById(link.getId());
    // A changed link gets a new record. For an added link, an existing record is kept.
    if (old && type === 'change') context.removeLink(old);
    if (link && (!old || type === 'change')) layouter.addLink(link);
  }
}
