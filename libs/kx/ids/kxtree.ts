export { NestedTree } from '../collections/legacy-tree-dnd/nestedTree.ts';
export { TreeDndContext } from '../collections/legacy-tree-dnd/treeDndContext.ts';
export type { TreeDndHost } from '../collections/legacy-tree-dnd/treeDndHost.ts';
export type { TreeDragDetail, TreeDropDetail } from '../collections/legacy-tree-dnd/treeDndOption.ts';
