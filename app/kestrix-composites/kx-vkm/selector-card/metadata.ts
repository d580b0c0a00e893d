/*
 * Declares the properties of the selector card and its two events, which don't bubble. Only `mode`
 * and `disableSelection` have defaults here.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

/**
 * One shared description for the ten properties that hold a layout field, so a change here affects
 * all of them.
 */
const field = { type: 'object' };
const event = { bubbles: false, cancelable: false };

export const metadata: ElementMetadata = {
  properties: {
    primaryItem: field,
    primaryItemAlternative: field,
    secondaryItem: field,
    tertiaryItem: field,
    quaternaryItem: field,
    footer1Item: field,
    footer2Item: field,
    footer3Item: field,
    avatarItem: field,
    widgetItem: field,
    iconItem: { type: 'string' },
    objectName: { type: 'string' },
    objectLabel: { type: 'string' },
    itemKey: { type: 'object' },
    groupItem: { type: 'boolean' },
    mode: { type: 'string', value: 'simple' },
    selected: { type: 'boolean' },
    disableSelection: { type: 'boolean', value: false },
    cssTheme: { type: 'string' },
    index: { type: 'number' },
    componentId: { type: 'string' },
  },
  events: { itemSelection: event, selectorItemAction: event },
};
