export { Indexer } from '../collections/indexer/indexer.ts';
export type { IndexerModel, IndexerOptions } from '../collections/indexer/options.ts';
export type { IndexerSection } from '../collections/indexer/strip.ts';
