/*
 * Declares the properties and events of the info cards; the events don't bubble, so hosts must
 * listen on the card itself.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

const event = { bubbles: false, cancelable: false };

export const metadata: ElementMetadata = {
  properties: { items: { type: 'any' }, collapse: { type: 'boolean' } },
  events: { itemAction: event },
};

export const iconCardMetadata: ElementMetadata = {
  properties: { ...metadata.properties, primaryAction: { type: 'object' } },
  events: { ...metadata.events, infoIconCardAction: event },
};
