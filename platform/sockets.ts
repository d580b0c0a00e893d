import { throughGateway } from './http/browser.ts';

export type SocketData = string | ArrayBuffer;

export interface SocketClose {
  /** `abnormalCloseCode`, or the code sent by the server. */
  readonly code: number;
  readonly reason: string;
}

/** Close code of a socket that never opened, or whose connection broke. */
export const abnormalCloseCode = 1006;

export interface SocketEvents {
  open(): void;
  message(data: SocketData): void;
  /** The last event of every socket, even if it never opened. */
  close(close: SocketClose): void;
}

export interface Socket {
  /** Throws unless the socket is open. */
  send(data: SocketData): void;
  close(): void;
}

export interface Sockets {
  /** Opens a "ws:" or "wss:" URL. Throws for any other. No event fires during the call. */
  open(url: string, events: SocketEvents): Socket;
}

/** The part of `WebSocket` used here. Browsers and libraries for Node have it. */
export interface StandardSocket {
  binaryType: string;
  readonly readyState: number;
  onopen: ((event: never) => void) | null;
  onmessage: ((event: never) => void) | null;
  onerror: ((event: never) => void) | null;
  onclose: ((event: never) => void) | null;
  send(data: SocketData): void;
  close(): void;
}

const openState = 1;

export function wrapSocket(socket: StandardSocket, events: SocketEvents): Socket {
  socket.binaryType = 'arraybuffer';
  socket.onopen = () => events.open();
  socket.onmessage = ({ data }: { readonly data: SocketData }) => events.message(data);
  // A "close" event follows. In Node, an error without a listener would end the process.
  socket.onerror = () => {};
  socket.onclose = ({ code, reason }: SocketClose) => events.close({ code, reason });
  return {
    send(data) {
      // Browsers silently discard data sent on a closing socket.
      if (socket.readyState !== openState) throw new Error('The socket is not open');
      socket.send(data);
    },
    close: () => socket.close(),
  };
}

/** Returns the URL at which the page at `page` can reach the socket URL `url`. */
export function socketThroughGateway(url: string, page: string, gateway?: string): string {
  return throughGateway(url.replace(/^ws/i, 'http'), page, gateway).replace(/^http/, 'ws');
}

export class BrowserSockets implements Sockets {
  constructor(private readonly gateway?: string) {}

  open(url: string, events: SocketEvents): Socket {
    return wrapSocket(new WebSocket(socketThroughGateway(url, document.baseURI, this.gateway)), events);
  }
}
