import { copyInto } from '../kernel/collectionUtils.ts';
import { isPlainRecord } from '../kernel/plainRecord.ts';
import { EventType } from './events.ts';
import type { CustomUrl, RequestHandle, SyncFunction, SyncMethod, SyncOptions, SyncTarget } from './persistence.ts';

export interface RequestSettings {
  readonly url: string;
  readonly type: string;
  readonly headers?: HeadersInit | undefined;
  readonly contentType?: string | undefined;
  readonly data?: string | undefined;
  /** "text" returns the response unparsed. */
  readonly dataType?: string | undefined;
  readonly withCredentials?: boolean | undefined;
  /** Blocks until the server responds. */
  readonly isBlocking?: boolean | undefined;
  readonly context?: unknown;
  success?(response: unknown, status: string, handle: RequestHandle): unknown;
  error?(handle: RequestHandle, status: string, error: unknown): unknown;
}

function parseResponse(handle: RequestHandle, dataType: string | undefined): unknown {
  const text = handle.responseText;
  return dataType === 'text' || !text ? text : JSON.parse(text);
}

/** Calls either `success` or `error`. */
function finish(handle: RequestHandle, settings: RequestSettings): void {
  const { context, dataType, success, error } = settings;
  const fail = (status: string, cause: unknown) => error && Reflect.apply(error, context, [handle, status, cause]);
  if (handle.status < 200 || handle.status >= 300) {
    const isAnswered = handle.status > 0;
    fail('error', handle.statusText || (isAnswered ? `Status ${handle.status}` : 'The server was not reached'));
    return;
  }
  let response: unknown;
  try {
    response = parseResponse(handle, dataType);
  } catch (cause) {
    fail('parsererror', cause);
    return;
  }
  if (success) Reflect.apply(success, context, [response, 'success', handle]);
}

export function sendRequest(settings: RequestSettings): RequestHandle {
  const { url, type, contentType, data, isBlocking = false } = settings;
  const headers = new Headers(settings.headers);
  if (contentType && data !== undefined && !headers.has('Content-Type')) headers.set('Content-Type', contentType);
  const handle = new XMLHttpRequest();
  handle.open(type, url, !isBlocking);
  handle.withCredentials = settings.withCredentials ?? false;
  for (const [name, value] of headers) handle.setRequestHeader(name, value);
  if (!isBlocking) {
    handle.onload = () => finish(handle, settings);
    handle.onerror = () => finish(handle, settings);
    handle.onabort = () =>
      settings.error && Reflect.apply(settings.error, settings.context, [handle, 'abort', 'abort']);
  }
  handle.send(data ?? null);
  if (isBlocking) finish(handle, settings);
  return handle;
}

/** Updates use PATCH, because the server refuses to replace whole records. */
const httpMethods: Readonly<Record<SyncMethod, string>> = {
  create: 'POST',
  read: 'GET',
  update: 'PATCH',
  patch: 'PATCH',
  delete: 'DELETE',
};

/**
 * Some proxies only allow GET and POST. With `emulateHTTP`, other requests are sent as POST and contain their actual
 * method.
 */
function getMethod(operation: SyncMethod, { emulateHTTP }: SyncOptions) {
  const method = httpMethods[operation];
  const isEmulated = emulateHTTP === true && method !== 'GET' && method !== 'POST';
  return isEmulated ? { type: 'POST', emulatedMethod: method } : { type: method };
}

/** Encodes the body as a form, for servers that can't read JSON. Returns undefined if there is nothing to send. */
function toForm(body: string | undefined, emulatedMethod: string | undefined): string | undefined {
  const form = new URLSearchParams();
  if (body !== undefined) form.set('model', body);
  if (emulatedMethod) form.set('_method', emulatedMethod);
  return form.size > 0 ? form.toString() : undefined;
}

/** Options that are handled here, and don't become part of the request. */
const handledOptions = ['oauthHeader', 'parsedData', 'attrs', 'saveAttrs', 'xhr', 'success', 'error', 'url', 'headers'];

const isText = (value: unknown): value is string => typeof value === 'string';

/** Sends the requests for operations on a model or a collection. */
export class RestImpl {
  readonly customURL: CustomUrl | undefined;

  constructor(
    readonly rootURL: string,
    readonly target: SyncTarget,
  ) {
    this.customURL = target.customURL;
  }

  /** Returns the URL and the method of a request, and other custom settings. */
  _getURL(operation: SyncMethod, options: SyncOptions): Readonly<Record<string, unknown>> {
    const defaults = { url: this.rootURL, type: getMethod(operation, options).type };
    const custom = this.customURL?.call(this.target, operation, this.target, options);
    if (!custom) return defaults;
    return isText(custom) ? { ...defaults, url: custom } : { ...defaults, ...custom };
  }

  /** Adds the caller's options to a request. They can add settings and replace headers, but not change the URL. */
  addOptions(
    settings: Readonly<Record<string, unknown>>,
    options: SyncOptions,
    url: Readonly<Record<string, unknown>>,
  ): RequestSettings {
    const fixedSettings = copyInto({ ...settings }, url, null, true);
    const addedSettings = Object.entries(options).filter(
      ([name]) => !handledOptions.includes(name) && fixedSettings[name] === undefined,
    );
    const headers = new Headers(options.oauthHeader);
    for (const source of [fixedSettings.headers, options.headers]) {
      if (isPlainRecord(source)) for (const [name, value] of Object.entries(source)) headers.set(name, String(value));
    }
    return {
      ...Object.fromEntries(addedSettings),
      ...fixedSettings,
      url: String(fixedSettings.url),
      type: String(fixedSettings.type),
      headers,
    };
  }

  send(operation: SyncMethod, options: SyncOptions): RequestHandle {
    const { parsedData, contentType, emulateJSON } = options;
    const { emulatedMethod } = getMethod(operation, options);
    const body = parsedData === undefined ? undefined : JSON.stringify(parsedData);
    const defaultType = emulateJSON ? 'application/x-www-form-urlencoded' : 'application/json';
    const settings = {
      data: emulateJSON ? toForm(body, emulatedMethod) : body,
      contentType: isText(contentType) ? contentType : defaultType,
      headers: emulatedMethod ? { 'X-HTTP-Method-Override': emulatedMethod } : {},
      context: this.target,
      success: options.success,
      error: options.error,
    };
    const handle = sendRequest(this.addOptions(settings, options, this._getURL(operation, options)));
    options.xhr = handle;
    return handle;
  }
}

/** Sends requests to a REST service. Models and collections can use another function instead. */
export const restSync: SyncFunction = (method, target, options) => {
  if (!Object.hasOwn(httpMethods, method)) return undefined;
  const url = target.GetCollectionFetchUrl?.(options) ?? options.url ?? '';
  const handle = new RestImpl(url, target).send(method, options);
  target.TriggerInternal(Boolean(options.silent), EventType.REQUEST, target, handle, options);
  return handle;
};
