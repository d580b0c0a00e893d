import type { Events } from './events.ts';

export type Attributes = Record<string, unknown>;

export type SyncMethod = 'create' | 'read' | 'update' | 'patch' | 'delete';

/** Request, which the caller can abort. */
export type RequestHandle = XMLHttpRequest;

/**
 * Options for a `sync` function. They also contain the `recordID` of a model, or the page and order of a collection.
 * All other options become part of the request.
 */
export interface SyncOptions {
  success(response: unknown): void;
  error(handle: RequestHandle | undefined, status: string, error: unknown): void;
  readonly url?: string | undefined;
  /** Body of a write request. */
  readonly parsedData?: unknown;
  readonly oauthHeader?: Readonly<Record<string, string>> | undefined;
  readonly silent?: boolean | undefined;
  xhr?: RequestHandle | undefined;
  readonly [setting: string]: unknown;
}

/** Returns settings or a URL that replace the defaults of a request, or undefined to use the defaults. */
export type CustomUrl = (
  operation: SyncMethod,
  target: SyncTarget,
  options: Readonly<Record<string, unknown>>,
) => string | Readonly<Record<string, unknown>> | undefined;

export interface TokenSource {
  getHeader(): Readonly<Record<string, string>>;
}

/** Common members of models and collections, for code that sends their requests. */
export interface SyncTarget extends Events {
  url?: string | (() => string) | undefined;
  customURL?: CustomUrl | undefined;
  oauth?: TokenSource | undefined;
  dataType?: string | undefined;
  sync: SyncFunction;
  /** Returns the URL for creating a record. */
  _saveUrl?(): string | undefined;
  GetId?(): unknown;
  parseSave?: ((attributes: unknown) => unknown) | undefined;
  /** Returns the URL of a collection, for the requested page. */
  GetCollectionFetchUrl?(options: Readonly<Record<string, unknown>>): string;
  ModifyOptionsForCustomURL?(options: Readonly<Record<string, unknown>>): Readonly<Record<string, unknown>>;
}

export type SyncFunction = (method: SyncMethod, target: SyncTarget, options: SyncOptions) => RequestHandle | undefined;

/** Thrown if a collection or a model has no URL. */
export class URLError extends Error {
  override readonly name = 'URLError';
}

export const getUrl = ({ url }: Pick<SyncTarget, 'url'>, target: SyncTarget): string | undefined =>
  typeof url === 'function' ? url.call(target) : url;

/** Adds properties of the target to the options, and lets its `sync` function send the request. */
export function _internalSync(
  method: SyncMethod,
  target: SyncTarget,
  options: SyncOptions & { readonly attrs?: unknown; readonly saveAttrs?: unknown },
): RequestHandle | undefined {
  const isWrite = method === 'create' || method === 'update' || method === 'patch';
  const written = method === 'patch' ? options.attrs : options.saveAttrs;
  const syncOptions: SyncOptions = {
    ...options,
    ...target.ModifyOptionsForCustomURL?.(options),
    recordID: target.GetId?.(),
    ...(target.oauth && { oauthHeader: target.oauth.getHeader() }),
    dataType: options.dataType ?? target.dataType,
    ...(isWrite && { parsedData: target.parseSave ? target.parseSave(written) : written }),
  };
  const handle = target.sync(method, target, syncOptions);
  options.xhr = syncOptions.xhr ?? handle;
  return options.xhr;
}

/** Adds members, including accessors, to an object or a prototype. */
export const addMembers = (target: object, members: object | undefined): void => {
  if (members) Object.defineProperties(target, Object.getOwnPropertyDescriptors(members));
};

/** Calls an optional callback. */
export const call = (callback: unknown, ...payload: readonly unknown[]): void => {
  if (typeof callback === 'function') Reflect.apply(callback, undefined, payload);
};
