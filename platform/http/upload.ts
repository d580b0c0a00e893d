const statusesWithoutBody = [204, 205, 304];

function responseOf(request: XMLHttpRequest): Response {
  const headers = new Headers();
  for (const line of request.getAllResponseHeaders().trim().split(/\r\n/)) {
    const [name = '', value = ''] = line.split(/: ?(.*)/s, 2);
    if (name) headers.append(name, value);
  }
  const { status, statusText } = request;
  return new Response(statusesWithoutBody.includes(status) ? null : request.response, { status, statusText, headers });
}

/**
 * Replaces `fetch` for requests with a body, since `fetch` can't report their progress. `XMLHttpRequest` can't turn off
 * the cache, but browsers don't cache responses to such requests. It can't omit cookies either, so the gateway does
 * that.
 */
function upload(url: string, { method = 'POST', headers, body, signal }: RequestInit, onProgress: () => void) {
  return new Promise<Response>((resolve, reject) => {
    signal?.throwIfAborted();
    const request = new XMLHttpRequest();
    request.open(method, url);
    request.responseType = 'arraybuffer';
    for (const [name, value] of new Headers(headers)) request.setRequestHeader(name, value);
    const abort = () => request.abort();
    signal?.addEventListener('abort', abort);
    request.upload.onprogress = onProgress;
    request.onprogress = onProgress;
    request.onload = () => resolve(responseOf(request));
    request.onerror = () => reject(new TypeError('The connection was lost'));
    request.onabort = () => reject(signal?.reason);
    request.onloadend = () => signal?.removeEventListener('abort', abort);
    request.send(body as XMLHttpRequestBodyInit);
  });
}

/**
 * Maximum size of a small body, in characters or bytes. Any connection can send it at once, so its progress doesn't
 * matter.
 */
const smallSize = 50_000;

function isLarge(body: RequestInit['body']): boolean {
  if (typeof body === 'string') return body.length > smallSize;
  if (body instanceof Blob) return body.size > smallSize;
  return body instanceof ArrayBuffer || ArrayBuffer.isView(body) ? body.byteLength > smallSize : Boolean(body);
}

/** Like `fetch`, but calls `onProgress` whenever a part of a large body has been sent. */
export function watchedFetch(url: string, init: RequestInit, onProgress: () => void): Promise<Response> {
  const isWatched = init.redirect !== 'manual' && 'XMLHttpRequest' in globalThis;
  return isWatched && isLarge(init.body) ? upload(url, init, onProgress) : fetch(url, init);
}
