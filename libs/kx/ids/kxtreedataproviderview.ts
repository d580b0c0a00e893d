export { TreeDataProviderView } from '../providers/view/treeDataProviderView.ts';
