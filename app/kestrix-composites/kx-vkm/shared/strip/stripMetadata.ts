/*
 * Declares to the component framework which properties a strip accepts, and builds event metadata
 * from plain names. The property names are those of `StripProperties`, so both lists have to
 * change together.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

/**
 * Only `cardType` has a default value here.
 */
export const stripProperties: ElementMetadata['properties'] = {
  items: { type: 'Array' },
  stripTitle: { type: 'object' },
  cardType: { type: 'string', value: 'mstyle105' },
  showCreate: { type: 'boolean' },
  isEdit: { type: 'boolean' },
  hideCount: { type: 'boolean' },
  lack: { type: 'string' },
  isChild: { type: 'boolean' },
  mode: { type: 'string' },
  allowSelection: { type: 'boolean' },
  componentId: { type: 'string' },
  typeItem: { type: 'string' },
};

/** Returns the metadata of events that don't bubble. */
export const describeEvents = (...names: readonly string[]): NonNullable<ElementMetadata['events']> =>
  Object.fromEntries(names.map((name) => [name, { bubbles: false, cancelable: false }]));
