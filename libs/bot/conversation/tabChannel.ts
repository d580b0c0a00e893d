import type { ConversationMessage } from '../core/messages.ts';

/** What the tabs of one user tell each other. */
export type TabRecord =
  /** Only the assistant's messages have a digest. */
  | { readonly type: 'message'; readonly message: ConversationMessage; readonly digest?: string }
  | { readonly type: 'actionClearHistory' }
  | { readonly type: 'actionLanguage'; readonly tag: string | null };

/** Connects the tabs in which the same user talks to the same assistant. */
export class TabChannel {
  #channel: BroadcastChannel | undefined;

  constructor(private readonly receive: (record: TabRecord) => void) {}

  /** Does nothing where the platform connects no tabs. */
  open(name: string): void {
    if (typeof BroadcastChannel === 'undefined') return;
    this.close();
    this.#channel = new BroadcastChannel(name);
    this.#channel.onmessage = ({ data }: { readonly data: TabRecord }) => this.receive(data);
  }

  close(): void {
    this.#channel?.close();
    this.#channel = undefined;
  }

  post(record: TabRecord): void {
    // Hosts may put into a message what a channel refuses, such as functions.
    this.#channel?.postMessage(JSON.parse(JSON.stringify(record)));
  }
}
