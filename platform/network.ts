/*
 * Reads the connection from the browser whenever it's asked, and turns browser events into change
 * reports. Each subscription remembers the state it last saw and compares it with a fresh reading,
 * so listeners don't affect each other.
 */
import { listen } from './listen.ts';

export type ConnectionType = 'wifi' | 'cellular' | 'none' | 'unknown';

export interface NetworkState {
  readonly online: boolean;
  readonly type: ConnectionType;
}

export interface Network {
  readonly state: NetworkState;
  /** Returns the function that ends the subscription. */
  onChange(listener: (state: NetworkState) => void): () => void;
}

/** Undefined in many browsers. Only phones report the type of the connection. */
function connection(): EventTarget | undefined {
  return 'connection' in navigator && navigator.connection instanceof EventTarget ? navigator.connection : undefined;
}

function connectionType(): ConnectionType {
  const source = connection();
  const type = source && 'type' in source ? source.type : undefined;
  // Other types, such as "ethernet", become "unknown" too.
  return type === 'wifi' || type === 'cellular' ? type : 'unknown';
}

export class BrowserNetwork implements Network {
  get state(): NetworkState {
    return navigator.onLine ? { online: true, type: connectionType() } : { online: false, type: 'none' };
  }

  onChange(listener: (state: NetworkState) => void): () => void {
    // The starting state isn't reported; the listener hears only of later differences.
    let lastState = this.state;
    // Going offline fires several of these events.
    const reportChange = () => {
      const state = this.state;
      if (state.online === lastState.online && state.type === lastState.type) return;
      lastState = state;
      listener(state);
    };
    const unsubscribers = [listen(window, 'online', reportChange), listen(window, 'offline', reportChange)];
    const source = connection();
    // Moving from Wi-Fi to cellular can leave the browser online throughout, so the two window
    // events alone would miss it.
    if (source) unsubscribers.push(listen(source, 'change', reportChange));
    return () => {
      for (const unsubscribe of unsubscribers) unsubscribe();
    };
  }
}
