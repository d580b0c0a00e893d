/*
 * Declares the picker's properties and events, with "tasks" as the default object type.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

/**
 * Shared by all four events; hosts must listen on the element itself.
 */
const event = { bubbles: false, cancelable: false };

export const metadata: ElementMetadata = {
  properties: {
    items: { type: 'array' },
    isEdit: { type: 'boolean' },
    stripTitle: { type: 'object' },
    objectName: { type: 'string', value: 'tasks' },
  },
  events: { objectiveAdd: event, objectiveDelete: event, objectiveEdit: event, toggleObjective: event },
};
