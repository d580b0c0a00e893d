import type { SkillMessage } from '../core/messages.ts';

export type MessageOrigin = 'server' | 'tab' | 'history';

/** Milliseconds within which the same message reaches a page by all ways. */
const spread = 5000;

/** Where a message without an id was met before, if it is the same one again and not a new one that says the same. */
const earlierOrigins: Readonly<Record<MessageOrigin, readonly MessageOrigin[]>> = {
  server: ['tab'],
  tab: ['server', 'tab'],
  // Every tab that was open has stored it.
  history: ['history'],
};

interface Sighting {
  readonly origin: MessageOrigin;
  readonly time: number;
}

/** Identifies a message that reaches a page twice: from the server and from another tab. */
export const getMessageDigest = ({ msgId, messagePayload }: SkillMessage): string =>
  msgId || JSON.stringify(messagePayload);

/** The assistant's messages that a page has had. */
export class SeenMessages {
  readonly #ids = new Set<string>();
  /** The latest of the messages without an id, by their digests. */
  readonly #latest = new Map<string, Sighting>();

  /** Returns false for a message that came before by another way. */
  add(message: SkillMessage, origin: MessageOrigin, time = Date.now()): boolean {
    const digest = getMessageDigest(message);
    if (message.msgId) {
      const isNew = !this.#ids.has(digest);
      this.#ids.add(digest);
      return isNew;
    }
    for (const [key, sighting] of this.#latest) if (time - sighting.time >= spread) this.#latest.delete(key);
    const before = this.#latest.get(digest);
    const isCopy = before !== undefined && earlierOrigins[origin].includes(before.origin);
    // Once the server has sent it, too, its next message is a new one.
    if (!isCopy || origin === 'server') this.#latest.set(digest, { origin, time });
    return !isCopy;
  }
}
