export { ArrayTreeDataProvider, type TreeRow } from '../providers/array/arrayTreeDataProvider.ts';
