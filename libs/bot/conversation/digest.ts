import type { SkillMessage } from '../core/messages.ts';

const startOf = (value: unknown, length: number) => `${value ?? ''}`.slice(0, length);

/** Identifies a message that reaches a page twice: from the server and from another tab. */
export function getMessageDigest({ msgId, messagePayload: payload }: SkillMessage): string {
  if (msgId) return msgId;
  // Payloads are unchecked, so any member may be missing.
  switch (payload.type) {
    case 'text':
      return `text${startOf(payload.text, 10)}`;
    case 'card':
      return `card${startOf(payload.cards?.[0]?.title, 10)}`;
    case 'attachment':
      return `attachment${startOf(payload.attachment?.url, 20)}`;
    case 'location':
      return `location${payload.location?.latitude}${payload.location?.longitude}`;
    default:
      return payload.type;
  }
}
