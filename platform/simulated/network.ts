/*
 * Holds the phone's connection state and a signal that stands for the current connection. Going
 * offline aborts the signal, which ends work that depends on it, and then tells the app's
 * listeners.
 */
import type { ConnectionType, Network, NetworkState } from '../network.ts';
import { Listeners } from './listeners.ts';
import type { Run } from './run.ts';

const offline: NetworkState = { online: false, type: 'none' };

/** Lets a test control the phone's network. Its state survives a restart of the app. */
export class NetworkControl {
  readonly changes = new Listeners<NetworkState>();
  #state: NetworkState = { online: true, type: 'wifi' };
  #connection = new AbortController();

  get state(): NetworkState {
    return this.#state;
  }

  /** Aborted when the connection is lost. */
  get lost(): AbortSignal {
    return this.#connection.signal;
  }

  /** Requests in flight fail, too. */
  goOffline(): void {
    // Aborts first, so listeners that react to the change already find `lost` aborted.
    this.#connection.abort();
    this.#change(offline);
  }

  goOnline(type: Exclude<ConnectionType, 'none'> = 'wifi'): void {
    // An aborted controller can't be used again. While online, the old one stays, so a mere change
    // of type doesn't cut pending requests off from a later loss.
    if (this.lost.aborted) this.#connection = new AbortController();
    this.#change({ online: true, type });
  }

  #change(state: NetworkState): void {
    // Going offline twice notifies listeners once.
    if (state.online === this.#state.online && state.type === this.#state.type) return;
    this.#state = state;
    this.changes.emit(state);
  }
}

export class SimulatedNetwork implements Network {
  constructor(
    private readonly control: NetworkControl,
    private readonly run: Run,
  ) {}

  get state(): NetworkState {
    return this.control.state;
  }

  onChange(listener: (state: NetworkState) => void): () => void {
    return this.control.changes.add(this.run.listener(listener));
  }
}
