import { type ServerResponse, STATUS_CODES } from 'node:http';
import { gzipSync } from 'node:zlib';
import { compressedHeaders, shouldCompress } from './compression.ts';
import { dataHeaders } from './contentPolicy.ts';
import type { Answer, Refusal } from './route.ts';
import type { Wording } from './wording.ts';

const utf8 = new TextEncoder();
const asItIs = (text: string) => text;

function encode(
  body: Answer['body'],
  toClient: Wording['toClient'],
): { readonly type: string; readonly content: Uint8Array } | undefined {
  if (body === undefined) return undefined;
  if (typeof body === 'string') return { type: 'text/plain; charset=utf-8', content: utf8.encode(body) };
  if (body instanceof Uint8Array) return { type: 'application/octet-stream', content: body };
  return { type: 'application/json', content: utf8.encode(toClient(JSON.stringify(body))) };
}

/** Sends an answer. With `isBroken`, omits its last byte, which makes any JSON invalid. */
export function send(
  response: ServerResponse,
  { status, headers, body }: Answer,
  {
    isBroken = false,
    toClient = asItIs,
  }: { readonly isBroken?: boolean; readonly toClient?: Wording['toClient'] } = {},
): void {
  const encoded = encode(body, toClient);
  response.statusCode = status;
  const allHeaders = {
    ...dataHeaders,
    'cache-control': 'no-store',
    ...(encoded && { 'content-type': encoded.type }),
    ...headers,
  };
  for (const [name, value] of Object.entries(allHeaders)) response.setHeader(name, value);
  const content = isBroken ? encoded?.content.subarray(0, -1) : encoded?.content;
  if (!content || !shouldCompress(response.req.headers, String(response.getHeader('content-type')), content.length)) {
    response.end(content);
    return;
  }
  for (const [name, value] of Object.entries(compressedHeaders)) response.setHeader(name, value);
  response.end(gzipSync(content, { level: 1 }));
}

/** Returns an error in the format of the CRM service. */
export function answerOf({ status, message, headers }: Refusal): Answer {
  return {
    status,
    headers,
    body: { title: STATUS_CODES[status] ?? '', status: String(status), 'o:errorDetails': [{ detail: message }] },
  };
}

/**
 * Breaks the connection before the caller gets an answer. If a reused connection closes without a byte, browsers repeat
 * the request by themselves, even a POST. They don't if they get something that isn't HTTP.
 */
export function closeConnection({ socket, headersSent }: ServerResponse): void {
  if (headersSent) socket?.destroy();
  else socket?.end('line dropped', () => socket.destroy());
}
