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
 * request, so the missing switch for their cache is none that GET could do without.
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

/** `fetch` that calls `moved` whenever a part of the body has left. */
export function watchedFetch(url: string, init: RequestInit, moved: () => void): Promise<Response> {
  const isUpload = init.body && init.method !== 'GET' && init.redirect !== 'manual' && 'XMLHttpRequest' in globalThis;
  return isUpload ? upload(url, init, moved) : fetch(url, init);
}
