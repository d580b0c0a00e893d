export { Collection } from '../model/collection.ts';
export type { CollectionOptions, ModelRange } from '../model/collectionOptions.ts';
export { Events, EventType } from '../model/events.ts';
export { Model, type ModelClass, type ModelOptions, type RequestOptions } from '../model/model.ts';
export { OAuth } from '../model/oauth.ts';
export { type SyncFunction, type SyncOptions, URLError } from '../model/persistence.ts';
