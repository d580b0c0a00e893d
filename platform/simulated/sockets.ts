import {
  abnormalCloseCode,
  type Socket,
  type SocketData,
  type SocketEvents,
  type Sockets,
  type StandardSocket,
  wrapSocket,
} from '../sockets.ts';
import type { NetworkControl } from './network.ts';
import type { Run } from './run.ts';

/** The server's end of a socket. */
export interface ServerSocket {
  readonly url: string;
  accept(): void;
  send(data: SocketData): void;
  /** Closes the socket with this code, 1000 by default. */
  close(code?: number): void;
  /** Refuses the socket, or breaks its connection. */
  cut(): void;
  /** Called with each message from the phone. */
  onMessage: (data: SocketData) => void;
  /** Called when the phone closes the socket. By default, the server then closes it, too. */
  onClose: () => void;
}

class SimulatedSocket implements ServerSocket {
  onMessage: (data: SocketData) => void = () => {};
  onClose = () => this.close();
  #state: 'opening' | 'open' | 'closing' = 'opening';

  constructor(
    readonly url: string,
    private readonly events: SocketEvents,
    answer: (socket: ServerSocket) => void,
  ) {
    queueMicrotask(() => {
      if (this.#state === 'opening') answer(this);
    });
  }

  readonly phoneSocket: Socket = {
    send: (data) => {
      if (this.#state !== 'open') throw new Error('The socket is not open');
      this.onMessage(data);
    },
    close: () => {
      if (this.#state === 'closing') return;
      const wasOpen = this.#state === 'open';
      this.#state = 'closing';
      queueMicrotask(() => (wasOpen ? this.onClose() : this.cut()));
    },
  };

  accept(): void {
    if (this.#state !== 'opening') return;
    this.#state = 'open';
    this.events.open();
  }

  send(data: SocketData): void {
    if (this.#state === 'open') this.events.message(data);
  }

  close(code = 1000): void {
    this.#state = 'closing';
    this.events.close({ code, reason: '' });
  }

  cut(): void {
    this.#state = 'closing';
    this.events.close({ code: abnormalCloseCode, reason: '' });
  }
}

interface Server {
  readonly url: string;
  readonly Client: new (url: string) => StandardSocket;
}

/** Sets who answers the phone's sockets. Every socket is refused until a test says otherwise. */
export class SocketsControl {
  readonly #openSockets = new Set<() => void>();
  readonly #servers = new Map<string, Server>();
  #answer = (socket: ServerSocket) => socket.cut();

  /** Lets a test act as the server of all sockets opened from now on. */
  answer(answer: (socket: ServerSocket) => void): void {
    this.#answer = answer;
  }

  /**
   * Connects sockets for an origin, such as "wss://assistant.test", to a server that the test has started. `Client` is
   * the `WebSocket` class to use, since Node has none of its own.
   */
  connectServer(origin: string, url: string, Client: Server['Client']): void {
    this.#servers.set(origin, { url: url.replace(/^http/, 'ws'), Client });
  }

  /** Number of sockets that haven't closed yet. */
  get count(): number {
    return this.#openSockets.size;
  }

  /** Breaks every connection, as if the phone had lost its signal. */
  cut(): void {
    for (const cut of [...this.#openSockets]) cut();
  }

  /** Opens a socket. Its connection breaks when `lost` is aborted. */
  connect(url: string, events: SocketEvents, lost: AbortSignal): Socket {
    const { origin } = new URL(url);
    const cut = () => {
      callbacks.close({ code: abnormalCloseCode, reason: '' });
      socket.close();
    };
    const callbacks: SocketEvents = {
      open: () => this.#openSockets.has(cut) && events.open(),
      message: (data) => this.#openSockets.has(cut) && events.message(data),
      close: (close) => {
        if (!this.#openSockets.delete(cut)) return;
        lost.removeEventListener('abort', cut);
        events.close(close);
      },
    };
    this.#openSockets.add(cut);
    lost.addEventListener('abort', cut);
    if (lost.aborted) queueMicrotask(cut);
    const server = this.#servers.get(origin);
    const socket = server
      ? wrapSocket(new server.Client(server.url + url.slice(origin.length)), callbacks)
      : new SimulatedSocket(url, callbacks, (serverSocket) => this.#answer(serverSocket)).phoneSocket;
    return socket;
  }
}

export class SimulatedSockets implements Sockets {
  constructor(
    private readonly control: SocketsControl,
    private readonly network: NetworkControl,
    private readonly run: Run,
  ) {}

  open(url: string, events: SocketEvents): Socket {
    const notify = this.run.listener((callEvent: () => void) => callEvent());
    return this.control.connect(
      url,
      {
        open: () => notify(() => events.open()),
        message: (data) => notify(() => events.message(data)),
        close: (close) => notify(() => events.close(close)),
      },
      AbortSignal.any([this.network.lost, this.run.ended]),
    );
  }
}
