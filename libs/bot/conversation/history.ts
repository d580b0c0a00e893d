import type { KeyValueStore } from 'platform';
import type { ConversationMessage } from '../core/messages.ts';
import { report } from '../core/report.ts';
import { defaultSettings } from '../sdk/defaultSettings.ts';
import type { DatedMessage } from './renderer.ts';

/** A message as it is stored, with the date as text. */
type Entry = ConversationMessage & { readonly date: string };

const keyOf = (name: string, userId: string) => `${name}-${userId}-messages`;

/** Deletes the stored conversations of all users. */
export function clearAllHistories(store: KeyValueStore): void {
  const pattern = new RegExp(`${defaultSettings.name}-.*-messages`);
  for (const key of store.keys()) if (pattern.test(key)) store.remove(key);
}

export function clearHistoryOf(store: KeyValueStore, name: string, userId: string): void {
  store.remove(keyOf(name, userId));
}

function parse(text: string): readonly Entry[] {
  try {
    const entries: unknown = JSON.parse(text);
    return Array.isArray(entries) ? entries : [];
  } catch (error) {
    report('Failed to read the stored conversation:', error);
    return [];
  }
}

export interface HistoryOptions {
  readonly name: string;
  readonly userId: string;
  /** Maximum number of stored messages. */
  readonly limit: number;
  /** Undefined keeps the messages in memory only, until the page is closed. */
  readonly store: KeyValueStore | undefined;
}

/** The messages of one user, oldest first. */
export class ConversationHistory {
  readonly #key: string;
  readonly #limit: number;
  #store: KeyValueStore | undefined;
  /** Each message as JSON, so that adding one doesn't serialize the others again. */
  #entries: readonly string[] = [];
  /** Value in the store that `#entries` corresponds to. If the store has another value, another tab has changed it. */
  #storedText: string | undefined;

  constructor({ name, userId, limit, store }: HistoryOptions) {
    this.#key = keyOf(name, userId);
    this.#limit = Math.max(limit, 1);
    this.#store = store;
  }

  list(): readonly DatedMessage[] {
    this.#reloadIfChanged();
    return parse(`[${this.#entries.join()}]`).map((entry) => ({ ...entry, date: new Date(entry.date) }));
  }

  add(message: ConversationMessage): void {
    this.#reloadIfChanged();
    const entry = JSON.stringify({ ...message, date: `${new Date()}` });
    this.#write([...this.#entries, entry].slice(-this.#limit));
  }

  clear(): void {
    this.#entries = [];
    this.#storedText = undefined;
    this.#store?.remove(this.#key);
  }

  /** Reloads the messages if another tab of the same user has changed them. */
  #reloadIfChanged(): void {
    if (!this.#store) return;
    const stored = this.#store.get(this.#key);
    if (stored === this.#storedText) return;
    this.#storedText = stored;
    this.#entries = stored ? parse(stored).map((entry) => JSON.stringify(entry)) : [];
  }

  /** Drops the oldest messages until the rest fits into the store. If nothing fits, keeps all of them in memory. */
  #write(entries: readonly string[]): void {
    this.#entries = entries;
    for (
      let remaining = entries;
      this.#store && remaining.length > 0;
      remaining = remaining.slice(Math.ceil(remaining.length / 4))
    ) {
      const text = `[${remaining.join()}]`;
      try {
        this.#store.set(this.#key, text);
        this.#storedText = text;
        this.#entries = remaining;
        return;
      } catch {
        // The store is full. Try again with fewer messages.
      }
    }
    this.#store = undefined;
  }
}
