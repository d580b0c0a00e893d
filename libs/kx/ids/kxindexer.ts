export { Indexer } from '../collections/indexer/indexer.ts';
export type { IndexerModel, IndexerOptions } from '../collections/indexer/indexerOptions.ts';
export type { IndexerSection } from '../collections/indexer/strip.ts';
