import type { ElementMetadata } from 'kxs/kxcomposite';
import { ownEvents } from '../shared/strip/stripMetadata.ts';

export const metadata: ElementMetadata = {
  properties: {
    items: { type: 'Array' },
    showCreate: { type: 'boolean' },
    timelineTitle: { type: 'object' },
  },
  events: ownEvents(
    'contextualActionSelection',
    'itemSelection',
    'timelineCreate',
    'timelineViewAll',
    'toggleFavorite',
    'toggleTask',
  ),
};
