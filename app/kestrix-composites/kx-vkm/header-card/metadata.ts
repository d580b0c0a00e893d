/*
 * Declares the properties, events and methods of the header card to the component framework. The
 * names have to match `HeaderCardProperties` and the methods of the view model.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

const field = { type: 'object' };
/**
 * Shared by all the events. A host has to listen on the element itself, and can't cancel them.
 */
const event = { bubbles: false, cancelable: false };

/**
 * `showFavorite` starts as true, so the star is there until the host turns it off.
 */
export const metadata: ElementMetadata = {
  properties: {
    showBack: { type: 'boolean' },
    objectTitle: { type: 'object' },
    syncStatus: { type: 'string' },
    cardType: { type: 'string' },
    avatarItem: field,
    primaryItem: field,
    primaryItemAlternative: field,
    secondaryItem: field,
    tertiaryItem: field,
    tertiarySubItem: field,
    quaternaryItem: field,
    footerItem: field,
    widgetItem: field,
    mobileItem: field,
    phoneItem: field,
    emailItem: field,
    showFavorite: { type: 'boolean', value: true },
    isFavorite: { type: 'boolean' },
    headerCards: { type: 'object' },
    primaryActions: { type: 'Array' },
    itemKey: { type: 'object' },
  },
  events: {
    cardButtonAction: event,
    itemAction: event,
    primaryAction: event,
    primaryActionSelection: event,
    toggleFavorite: event,
  },
  methods: { collapse: {}, expand: {}, isCollapsed: {} },
};
