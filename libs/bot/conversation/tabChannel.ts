import type { ConversationMessage } from '../core/messages.ts';

/** Messages that the tabs of one user exchange. */
export type TabRecord =
  /** Only messages from the assistant have a digest. */
  | { readonly type: 'message'; readonly message: ConversationMessage; readonly digest?: string }
  | { readonly type: 'actionClearHistory' }
  | { readonly type: 'actionLanguage'; readonly tag: string | null };

/** Connects the tabs in which the same user talks to the same assistant. */
export class TabChannel {
  #channel: BroadcastChannel | undefined;

  constructor(private readonly receive: (record: TabRecord) => void) {}

  /** Does nothing if the platform doesn't support communication between tabs. */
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
    // JSON removes values that a channel rejects, such as functions that hosts put into messages.
    this.#channel?.postMessage(JSON.parse(JSON.stringify(record)));
  }
}
