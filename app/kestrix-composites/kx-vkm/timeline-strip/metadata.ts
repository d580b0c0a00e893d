/*
 * Declares the properties and event names under which the strip is registered; they have to match
 * TimelineStripProperties and the names passed to emitEvent.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';
import { describeEvents } from '../shared/strip/stripMetadata.ts';

export const metadata: ElementMetadata = {
  properties: {
    items: { type: 'Array' },
    showCreate: { type: 'boolean' },
    timelineTitle: { type: 'object' },
  },
  events: describeEvents(
    'contextualActionSelection',
    'itemSelection',
    'timelineCreate',
    'timelineViewAll',
    'toggleFavorite',
    'toggleTask',
  ),
};
