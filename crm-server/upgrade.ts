import { type IncomingMessage, STATUS_CODES } from 'node:http';
import type { Duplex } from 'node:stream';
import { Refusal } from './route.ts';

/** Whether a request asks for a socket. Requests with a body don't count, since the body could be taken for frames. */
export const isForSocket = ({ method, headers }: IncomingMessage): boolean =>
  method === 'GET' &&
  headers.upgrade?.toLowerCase() === 'websocket' &&
  headers['content-length'] === undefined &&
  headers['transfer-encoding'] === undefined;

/** Answers a request for a socket with an error status. */
export function refuse(connection: Duplex, status: number): void {
  connection.end(
    `HTTP/1.1 ${status} ${STATUS_CODES[status] ?? ''}\r\nconnection: close\r\ncontent-length: 0\r\n\r\n`,
    () => connection.destroy(),
  );
}

export const statusOf = (error: unknown): number => (error instanceof Refusal ? error.status : 500);
