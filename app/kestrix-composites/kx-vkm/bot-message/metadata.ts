/*
 * Declares the element's three public properties, and builds the descriptors of its eight events
 * from their names with the helper that the strips use too.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';
import { describeEvents } from '../shared/strip/stripMetadata.ts';

export const metadata: ElementMetadata = {
  properties: {
    payloadType: { type: 'string' },
    payload: { type: 'object' },
    drillDown: { type: 'boolean' },
  },
  events: describeEvents(
    'cardSelection',
    'contextualActionSelection',
    'displayListSelection',
    'itemSelection',
    'showMore',
    'toggleFavorite',
    'toggleObjective',
    'toggleTask',
  ),
};
