import type { Events } from './events.ts';

export type Attributes = Record<string, unknown>;

export type SyncMethod = 'create' | 'read' | 'update' | 'patch' | 'delete';

/** The request itself, which can be aborted. */
export type RequestHandle = XMLHttpRequest;

/**
 * What a `sync` function gets: also the `recordID` of a model, and the page and order that a collection asks for.
 * Whatever else is in here goes along with the request.
 */
export interface SyncOptions {
  success(response: unknown): void;
  error(handle: RequestHandle | undefined, status: string, error: unknown): void;
  readonly url?: string | undefined;
  /** The body of a write. */
  readonly parsedData?: unknown;
  readonly oauthHeader?: Readonly<Record<string, string>> | undefined;
  readonly silent?: boolean | undefined;
  xhr?: RequestHandle | undefined;
  readonly [setting: string]: unknown;
}

/** Settings of a request instead of the usual ones, its URL, or nothing to leave it at these. */
export type CustomUrl = (
  operation: SyncMethod,
  target: SyncTarget,
  options: Readonly<Record<string, unknown>>,
) => string | Readonly<Record<string, unknown>> | undefined;

export interface TokenSource {
  getHeader(): Readonly<Record<string, string>>;
}

/** What models and collections have in common for code that sends their requests. */
export interface SyncTarget extends Events {
  url?: string | (() => string) | undefined;
  customURL?: CustomUrl | undefined;
  oauth?: TokenSource | undefined;
  dataType?: string | undefined;
  sync: SyncFunction;
  /** Where a new record goes. */
  _saveUrl?(): string | undefined;
  GetId?(): unknown;
  parseSave?: ((attributes: unknown) => unknown) | undefined;
  /** For a collection, with the page that is asked for. */
  GetCollectionFetchUrl?(options: Readonly<Record<string, unknown>>): string;
  ModifyOptionsForCustomURL?(options: Readonly<Record<string, unknown>>): Readonly<Record<string, unknown>>;
}

export type SyncFunction = (method: SyncMethod, target: SyncTarget, options: SyncOptions) => RequestHandle | undefined;

/** A collection, or a model, that knows no address. */
export class URLError extends Error {
  override readonly name = 'URLError';
}

export const getUrl = ({ url }: Pick<SyncTarget, 'url'>, target: SyncTarget): string | undefined =>
  typeof url === 'function' ? url.call(target) : url;

/** Fills in what the target knows, and has its `sync` function send the request. */
export function _internalSync(
  method: SyncMethod,
  target: SyncTarget,
  options: SyncOptions & { readonly attrs?: unknown; readonly saveAttrs?: unknown },
): RequestHandle | undefined {
  const isWrite = method === 'create' || method === 'update' || method === 'patch';
  const written = method === 'patch' ? options.attrs : options.saveAttrs;
  const asked: SyncOptions = {
    ...options,
    ...target.ModifyOptionsForCustomURL?.(options),
    recordID: target.GetId?.(),
    ...(target.oauth && { oauthHeader: target.oauth.getHeader() }),
    dataType: options.dataType ?? target.dataType,
    ...(isWrite && { parsedData: target.parseSave ? target.parseSave(written) : written }),
  };
  const handle = target.sync(method, target, asked);
  options.xhr = asked.xhr ?? handle;
  return options.xhr;
}

/** Adds members, accessors too, to an object or a prototype. */
export const addMembers = (target: object, members: object | undefined): void => {
  if (members) Object.defineProperties(target, Object.getOwnPropertyDescriptors(members));
};

/** Calls what a caller may have given along. */
export const call = (callback: unknown, ...payload: readonly unknown[]): void => {
  if (typeof callback === 'function') Reflect.apply(callback, undefined, payload);
};
