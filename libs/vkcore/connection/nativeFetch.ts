import type { HttpRequest } from 'platform';
import { exchange } from './exchange.ts';
import type { RequestHeaders } from './headers.ts';

export interface NativeFetchOptions {
  readonly method?: string;
  readonly headers?: RequestHeaders;
  readonly body?: unknown;
  readonly redirect?: NonNullable<HttpRequest['redirect']>;
}

/** Can be read like a response of `fetch`. */
export interface NativeResponse {
  readonly ok: boolean;
  readonly status: number;
  readonly statusText: string;
  /** By lowercase name. */
  readonly headers: RequestHeaders;
  text(): Promise<string>;
  json(): Promise<unknown>;
  blob(): Promise<Blob>;
}

/** For requests outside the core, such as those of a sign-in. Rejects only if no answer arrives. */
export async function nativeFetch(url: string, options: NativeFetchOptions = {}): Promise<NativeResponse> {
  const { status, statusText, headers, data } = await exchange(url, { ...options, responseType: 'blob' });
  const content = data instanceof Blob ? data : new Blob();
  const ok = status >= 200 && status < 300;
  return {
    ok,
    status,
    statusText: statusText || (ok ? 'OK' : 'ERROR'),
    headers,
    text: () => content.text(),
    json: async () => JSON.parse(await content.text()),
    blob: async () => content,
  };
}
