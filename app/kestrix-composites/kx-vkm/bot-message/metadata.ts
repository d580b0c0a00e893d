import type { ElementMetadata } from 'kxs/kxcomposite';
import { ownEvents } from '../shared/strip/stripMetadata.ts';

export const metadata: ElementMetadata = {
  properties: {
    payloadType: { type: 'string' },
    payload: { type: 'object' },
    drillDown: { type: 'boolean' },
  },
  events: ownEvents(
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
