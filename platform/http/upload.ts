const withoutBody = [204, 205, 304];

function responseOf(request: XMLHttpRequest): Response {
  const headers = new Headers();
  for (const line of request.getAllResponseHeaders().trim().split(/\r\n/)) {
    const [name = '', value = ''] = line.split(/: ?(.*)/s, 2);
    if (name) headers.append(name, value);
  }
  const { status, statusText } = request;
  return new Response(withoutBody.includes(status) ? null : request.response, { status, statusText, headers });
}

/**
 * `fetch` for a request with a body: it says nothing of how that gets on, this does. Browsers keep no answer to such a
 * request, so the missing switch for their cache is none that GET could do without. It can't leave out cookies either: the
 * gateway does so.
 */
function upload(url: string, { method = 'POST', headers, body, signal }: RequestInit, moved: () => void) {
  return new Promise<Response>((resolve, reject) => {
    signal?.throwIfAborted();
    const request = new XMLHttpRequest();
    request.open(method, url);
    request.responseType = 'arraybuffer';
    for (const [name, value] of new Headers(headers)) request.setRequestHeader(name, value);
    const abort = () => request.abort();
    signal?.addEventListener('abort', abort);
    request.upload.onprogress = moved;
    request.onprogress = moved;
    request.onload = () => resolve(responseOf(request));
    request.onerror = () => reject(new TypeError('The line was lost'));
    request.onabort = () => reject(signal?.reason);
    request.onloadend = () => signal?.removeEventListener('abort', abort);
    request.send(body as XMLHttpRequestBodyInit);
  });
}

/** Characters or bytes of what leaves at once on any line. */
const smallSize = 50_000;

function isLarge(body: RequestInit['body']): boolean {
  if (typeof body === 'string') return body.length > smallSize;
  if (body instanceof Blob) return body.size > smallSize;
  return body instanceof ArrayBuffer || ArrayBuffer.isView(body) ? body.byteLength > smallSize : Boolean(body);
}

/** `fetch` that calls `moved` whenever a part of a large body has left. */
export function watchedFetch(url: string, init: RequestInit, moved: () => void): Promise<Response> {
  const isWatched = init.redirect !== 'manual' && 'XMLHttpRequest' in globalThis;
  return isWatched && isLarge(init.body) ? upload(url, init, moved) : fetch(url, init);
}
