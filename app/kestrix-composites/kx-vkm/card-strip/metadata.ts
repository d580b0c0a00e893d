/*
 * Adds `allowSelection`, which is off by default, to the properties that both strips share, and
 * builds the event descriptors from their names.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';
import { describeEvents, stripProperties } from '../shared/strip/stripMetadata.ts';

export const metadata: ElementMetadata = {
  properties: { ...stripProperties, allowSelection: { type: 'boolean', value: false } },
  events: describeEvents(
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
