/*
 * Composes the plain text for sharing a message, which `MessageComponent` hands to its buttons.
 * Types without a useful text give an empty string.
 */
import type { Card, Payload } from '../../core/messages.ts';

/**
 * Skips missing and empty parts, so a card with only a title and a URL gives "title - url" without
 * a doubled dash.
 */
const join = (...parts: readonly (string | undefined)[]) => parts.filter(Boolean).join(' - ');

export const shareTextOfCard = ({ title, description, url }: Card): string => join(title, description, url);

/** Returns the text that the user shares when they share a message. */
export function shareTextOf(payload: Payload): string {
  switch (payload.type) {
    case 'text':
      return payload.text;
    case 'attachment':
      return payload.attachment.url;
    case 'card':
      return payload.cards.map((card) => `${shareTextOfCard(card)}\n`).join('');
    case 'location': {
      const { title, latitude, longitude } = payload.location;
      return join(title, `${latitude}, ${longitude}`);
    }
    default:
      return '';
  }
}
