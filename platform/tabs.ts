/** Sends messages between the tabs in which one browser shows the app. */
export interface Tabs {
  /** Sends a text to all other tabs. */
  post(message: string): void;
  /** Returns the function that ends the subscription. */
  onMessage(listener: (message: string) => void): () => void;
}

export class BrowserTabs implements Tabs {
  readonly #channel = new BroadcastChannel('tabs');

  post(message: string): void {
    this.#channel.postMessage(message);
  }

  onMessage(listener: (message: string) => void): () => void {
    const receive = ({ data }: MessageEvent<string>) => listener(data);
    this.#channel.addEventListener('message', receive);
    return () => this.#channel.removeEventListener('message', receive);
  }
}
