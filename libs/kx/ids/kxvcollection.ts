export type {
  CollectionElement,
  ScrollPolicy,
  ScrollPolicyOptions,
} from '../collections/vcollection/contentHandler.ts';
export { IteratingDataProviderContentHandler } from '../collections/vcollection/iteratingContent.ts';
export type { KeyedElement, RenderedData, TreeMetadata } from '../collections/vcollection/renderedData.ts';
export { IteratingTreeDataProviderContentHandler } from '../collections/vcollection/treeContent.ts';
export {
  VirtualizationStrategy,
  VirtualizeDomScroller,
  type VirtualizeDomScrollerCallback,
  type VirtualizeDomScrollerOptions,
} from '../collections/vcollection/virtualizeDomScroller.ts';
