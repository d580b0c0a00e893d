import { Hook } from '../runtime/hook.ts';
import type { FunctionAction } from '../state/store.ts';
import type { ApplicationDefinition } from './applicationDefinition.ts';
import type { HomePageCardSetting } from './appSettings.ts';

/** The records that are cached on the device, and the writes that the server hasn't received yet. */
export interface LocalRecords {
  /** Opens the database before its first use. */
  open(): Promise<unknown>;
  /** Rejects if the data can't be removed because another tab is using it. */
  claim(): Promise<unknown>;
  /**
   * Removes all data that was read from the server. Pending writes and their files are parked for `owner`, and are
   * never sent as another user's.
   */
  flush(owner: string): Promise<void>;
  /** Returns the owner of the data, as stored in the database itself. Empty if there is none. */
  readOwner(): Promise<string>;
  /** Makes the app fetch lists of values again, which are in the user's language. */
  flushTexts(): Promise<void>;
  /** Removes the records of types that the definition no longer has. */
  clearTypes(resources: readonly string[]): Promise<void>;
  cleanExpiredNotifications(): Promise<void>;
  /** Sends the pending writes of the signed-in user. */
  sendPendingWrites(): Promise<void>;
  /** Restores the user's parked writes, then makes the screens read the pending writes again. */
  announcePendingWrites(): void;
}

export const localRecords = new Hook<LocalRecords>({
  open: async () => {},
  claim: async () => {},
  flush: async () => {},
  readOwner: async () => '',
  flushTexts: async () => {},
  clearTypes: async () => {},
  cleanExpiredNotifications: async () => {},
  sendPendingWrites: async () => {},
  announcePendingWrites: () => {},
});

/** Loads the part of the core that works with records, unless the run has started with it. */
export const loadRecordsModules = new Hook<() => Promise<unknown>>(async () => {});

/** Reads records of these types for offline use. */
export const traverseResources = new Hook<(resources: readonly string[]) => Promise<void>>(async () => {});

/** Starts filling the device with records that the user may need offline. */
export const startPriming = new Hook<() => Promise<void>>(async () => {});

/** Stops priming, without waiting for a server. After it resolves, no answer to priming's requests is stored. */
export const stopPriming = new Hook<() => Promise<void>>(async () => {});

/** Resolves when all writes in flight have reached the server or the queue, or have failed. */
export const finishWrites = new Hook<() => Promise<void>>(async () => {});

/** Downloads the company's business scripts if the server has a newer version than `STORED_SCRIPT_VERSION`. */
export const downloadScripts = new Hook<() => Promise<void>>(async () => {});

/** Makes the next event read the scripts again, since those in memory may belong to another company. */
export const forgetScripts = new Hook<() => void>(() => {});

export interface SearchService {
  /** Sends the request of the next `fetchEntities` in advance, for a device that has no entities yet. */
  requestEntitiesEarly(): Promise<void>;
  fetchEntities(): Promise<void>;
  /** Whether the service supports records of a type. */
  supports(resource: string): Promise<boolean>;
}

export const searchService = new Hook<SearchService>({
  requestEntitiesEarly: async () => {},
  fetchEntities: async () => {},
  supports: async () => false,
});

/** Called when the server has sent an application definition or app settings that the app can't use. */
export const reportUnusableSetup = new Hook<() => void>(() => {});

/** Returns the definition of the running demonstration. Undefined if there is none. */
export const demoDefinition = new Hook<() => Promise<ApplicationDefinition | undefined>>(async () => undefined);

export interface HomeCardRequest {
  readonly objectName: string;
  readonly query: { readonly name: readonly (string | undefined)[] };
  readonly useElastic: true;
}

/** Returns the action that fetches the records of a home page card. */
export const fetchHomePageCard = new Hook<
  (key: string, request: HomeCardRequest, setting: HomePageCardSetting) => FunctionAction<unknown>
>(() => () => undefined);
