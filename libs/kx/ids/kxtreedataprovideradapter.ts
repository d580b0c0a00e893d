export {
  TreeDataProviderAdapter,
  TreeDataProviderAdapter as default,
} from '../providers/older/treeDataProviderAdapter.ts';
