import { searchRecords } from '../../data/recordServices.ts';
import { searchService } from '../../definition/hooks.ts';
import type { Runtime } from '../../runtime/runtime.ts';
import { searchMetadata } from '../query/searchMetadata.ts';
import { metadata, records, service } from './hookFillings.ts';

export function registerSearchService(runtime: Runtime): void {
  runtime.fill(searchRecords, records);
  runtime.fill(searchService, service);
  runtime.fill(searchMetadata, metadata);
}
