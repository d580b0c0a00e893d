import type { SkillMessage } from '../core/messages.ts';

export type MessageOrigin = 'server' | 'tab' | 'history';

/** Maximum time between copies of a message from different origins, in milliseconds. */
const maxCopyDelay = 5000;

/**
 * For each origin of a message without an ID: the origins from which a copy may have arrived earlier. An identical
 * message from any other origin is a repeated answer.
 */
const earlierOrigins: Readonly<Record<MessageOrigin, readonly MessageOrigin[]>> = {
  server: ['tab'],
  tab: ['server', 'tab'],
  // Every open tab stores each message, so the history can contain it several times.
  history: ['history'],
};

interface Occurrence {
  readonly origin: MessageOrigin;
  readonly time: number;
}

/** Identifies the copies of a message that a page receives from the server and from other tabs. */
export const getMessageDigest = ({ msgId, messagePayload }: SkillMessage): string =>
  msgId || JSON.stringify(messagePayload);

/** The assistant's messages that this page has received. */
export class SeenMessages {
  readonly #ids = new Set<string>();
  /** Latest occurrence of each message without an id, by digest. */
  readonly #latest = new Map<string, Occurrence>();

  /** Returns false if the message is a copy of an earlier one. */
  add(message: SkillMessage, origin: MessageOrigin, time = Date.now()): boolean {
    const digest = getMessageDigest(message);
    if (message.msgId) {
      const isNew = !this.#ids.has(digest);
      this.#ids.add(digest);
      return isNew;
    }
    for (const [key, occurrence] of this.#latest) if (time - occurrence.time >= maxCopyDelay) this.#latest.delete(key);
    const previous = this.#latest.get(digest);
    const isCopy = previous !== undefined && earlierOrigins[origin].includes(previous.origin);
    // The server sends each message only once. If it sends the same text again, that's a repeated answer, even if this
    // message is a copy.
    if (!isCopy || origin === 'server') this.#latest.set(digest, { origin, time });
    return !isCopy;
  }
}
