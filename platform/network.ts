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
