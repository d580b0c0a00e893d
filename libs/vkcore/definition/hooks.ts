import { Hook } from '../runtime/hook.ts';
import type { FunctionAction } from '../state/store.ts';
import type { ApplicationDefinition } from './applicationDefinition.ts';
import type { HomePageCardSetting } from './appSettings.ts';

/** What the device keeps of the server's records, and what the server does not have yet. */
export interface LocalRecords {
  /** Opens their database ahead of its first use. */
  open(): Promise<unknown>;
  /** Fails while nothing can be removed: another tab works with them. */
  claim(): Promise<unknown>;
  /**
   * Removes all that was read from the server. Writes that wait for the server stay with their files: they are the
   * `owner`'s, and are never sent as another user's.
   */
  flush(owner: string): Promise<void>;
  /** Whose they are, as the database itself remembers. Empty when nobody's are kept. */
  readOwner(): Promise<string>;
  /** Removes what is in the user's language: lists of values. */
  flushTexts(): Promise<void>;
  /** Removes the records of types that the definition no longer has. */
  clearTypes(resources: readonly string[]): Promise<void>;
  cleanExpiredNotifications(): Promise<void>;
  /** Sends the signed-in user's waiting writes. */
  sendWaitingWrites(): Promise<void>;
  /** Lets the screens read the waiting writes again. */
  announceWaitingWrites(): void;
}

export const localRecords = new Hook<LocalRecords>({
  open: async () => {},
  claim: async () => {},
  flush: async () => {},
  readOwner: async () => '',
  flushTexts: async () => {},
  clearTypes: async () => {},
  cleanExpiredNotifications: async () => {},
  sendWaitingWrites: async () => {},
  announceWaitingWrites: () => {},
});

/** Where a run began without the half of the core that works with records: makes it whole. */
export const loadRecordsHalf = new Hook<() => Promise<unknown>>(async () => {});

/** Reads records of these types for times without a server. */
export const traverseResources = new Hook<(resources: readonly string[]) => Promise<void>>(async () => {});

/** From now on the device fills itself with the records that the user may need without a server. */
export const startPriming = new Hook<() => Promise<void>>(async () => {});

/** Once it resolves, nothing that priming has asked for is stored any more. It waits for no server. */
export const stopPriming = new Hook<() => Promise<void>>(async () => {});

/** Resolves when the writes that are on their way are with the server or in the queue, or have failed. */
export const finishWrites = new Hook<() => Promise<void>>(async () => {});

/** Fetches the company's business scripts if the server has newer ones than `STORED_SCRIPT_VERSION`. */
export const downloadScripts = new Hook<() => Promise<void>>(async () => {});

/** Lets the next event read the scripts again: those in memory may be another company's. */
export const forgetScripts = new Hook<() => void>(() => {});

export interface SearchService {
  /** Sends the request of the next `fetchEntities` already. For a device that knows none yet. */
  askEarly(): Promise<void>;
  fetchEntities(): Promise<void>;
  /** Whether the service finds records of a type. */
  finds(resource: string): Promise<boolean>;
}

export const searchService = new Hook<SearchService>({
  askEarly: async () => {},
  fetchEntities: async () => {},
  finds: async () => false,
});

/** The definition of the running demonstration, if one runs. */
export const demoDefinition = new Hook<() => Promise<ApplicationDefinition | undefined>>(async () => undefined);

export interface HomeCardRequest {
  readonly objectName: string;
  readonly query: { readonly name: readonly (string | undefined)[] };
  readonly useElastic: true;
}

/** The action that fetches the records of one card of the home page. */
export const fetchHomePageCard = new Hook<
  (key: string, request: HomeCardRequest, setting: HomePageCardSetting) => FunctionAction<unknown>
>(() => () => undefined);
