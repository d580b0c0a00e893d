export type { TreeItemContext, TreeViewOptions } from '../collections/treeview/options.ts';
export { TreeView } from '../collections/treeview/treeView.ts';
