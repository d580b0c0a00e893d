/*
 * Declares the card's properties, three of them with a default value, and its events.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

/**
 * Without bubbling, a normal listener must be on the card itself. `preventDefault` has no effect
 * on these events.
 */
const event = { bubbles: false, cancelable: false };

export const metadata: ElementMetadata = {
  properties: {
    item: { type: 'object' },
    cardType: { type: 'string' },
    isChild: { type: 'boolean' },
    stripTitle: { type: 'object' },
    cardStripDirection: { type: 'string' },
    isSelectable: { type: 'boolean', value: false },
    selected: { type: 'boolean', value: false },
    index: { type: 'number' },
    showFavorite: { type: 'boolean', value: true },
  },
  events: {
    cardAction: event,
    cardButtonAction: event,
    cardContextualAction: event,
    cardSelection: event,
    cardToggleFavorite: event,
    cardToggleTask: event,
  },
};
