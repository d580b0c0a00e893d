export * from '../treeview/index.ts';
