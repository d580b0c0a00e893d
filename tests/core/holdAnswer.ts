import type { Runtime } from 'vkcore';

function createGate() {
  let open = () => {};
  const promise = new Promise<void>((resolve) => {
    open = resolve;
  });
  return { promise, open };
}

/**
 * Holds the answer, or the error, of the next request with this method whose address contains the text. The server has
 * already processed the request.
 */
export function holdAnswer({ platform: { http } }: Runtime, method: string, text: string) {
  const arrival = createGate();
  const gate = createGate();
  const send = http.request.bind(http);
  let isWaiting = true;
  http.request = async (request) => {
    if (!isWaiting || request.method !== method || !request.url.includes(text)) return send(request);
    isWaiting = false;
    return send(request).finally(() => {
      arrival.open();
      return gate.promise;
    });
  };
  return { arrived: arrival.promise, release: gate.open };
}
