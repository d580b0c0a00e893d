export { ArrayDataProvider, type ArrayDataProviderOptions } from '../providers/array/arrayDataProvider.ts';
