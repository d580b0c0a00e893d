export { IteratingDataProviderContentHandler } from '../collections/listview/content/iteratingContent.ts';
export { TreeDataProviderContentHandler } from '../collections/listview/content/treeContent.ts';
