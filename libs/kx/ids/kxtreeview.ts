export { TreeView } from '../collections/treeview/treeView.ts';
export type { TreeItemContext, TreeViewOptions } from '../collections/treeview/treeViewOptions.ts';
