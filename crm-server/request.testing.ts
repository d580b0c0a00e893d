/*
 * Makes one HTTP request and resolves with the status, headers and complete body as text, even for
 * error statuses. A failed connection or an interrupted body rejects instead.
 */
import { type IncomingHttpHeaders, type OutgoingHttpHeaders, request } from 'node:http';
import { text } from 'node:stream/consumers';

export interface TestAnswer {
  readonly status: number | undefined;
  readonly headers: IncomingHttpHeaders;
  readonly body: string;
}

/** Sends a path and headers exactly as given, whereas `fetch` would normalize them. */
export function send(
  url: string,
  path: string,
  { method = 'GET', headers = {}, body }: { method?: string; headers?: OutgoingHttpHeaders; body?: string } = {},
): Promise<TestAnswer> {
  // Only the host and port come from the parsed URL, since `new URL` would shorten a path such as
  // "/a/../b" to "/b".
  const { hostname, port } = new URL(url);
  return new Promise((resolve, reject) => {
    const outgoing = request({ hostname, port, path, method, headers, agent: false });
    outgoing.on('error', reject).on('response', (response) => {
      text(response).then(
        (answered) => resolve({ status: response.statusCode, headers: response.headers, body: answered }),
        reject,
      );
    });
    outgoing.end(body);
  });
}
