/*
 * Connects the record search, service and metadata hooks of `searchHooks.ts` to a runtime, so that
 * callers can depend on the hook definitions instead of the implementations.
 */
import { searchRecords } from '../../data/recordServices.ts';
import { searchService } from '../../definition/hooks.ts';
import type { Runtime } from '../../runtime/runtime.ts';
import { searchMetadata } from '../query/searchMetadata.ts';
import { metadata, records, service } from './searchHooks.ts';

export function registerSearchService(runtime: Runtime): void {
  runtime.provide(searchRecords, records);
  runtime.provide(searchService, service);
  runtime.provide(searchMetadata, metadata);
}
