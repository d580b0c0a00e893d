export { Collection, type CollectionOptions, type ModelRange } from '../model/collection.ts';
export { Events, EventType } from '../model/events.ts';
export { Model, type ModelKind, type ModelOptions, type RequestOptions } from '../model/model.ts';
export { OAuth } from '../model/oauth.ts';
export { type SyncFunction, type SyncOptions, URLError } from '../model/persistence.ts';
