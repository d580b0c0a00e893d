import type { ElementMetadata } from 'kxs/kxcomposite';
import { ownEvents, stripProperties } from '../shared/strip/stripMetadata.ts';

export const metadata: ElementMetadata = {
  properties: { ...stripProperties, allowSelection: { type: 'boolean', value: false } },
  events: ownEvents(
    'cardButtonAction',
    'cardSelection',
    'cardStripCreate',
    'contextualActionSelection',
    'itemSelection',
    'showMore',
    'toggleFavorite',
    'toggleTask',
    'tryAgain',
  ),
};
