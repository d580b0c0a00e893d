import type { ElementMetadata } from 'kxs/kxcomposite';
import { ownEvents, stripProperties } from '../shared/strip/stripMetadata.ts';

export const metadata: ElementMetadata = {
  properties: {
    ...stripProperties,
    showUseAccountAddressCheckbox: { type: 'boolean' },
    copyPrimaryAddressValue: { type: 'boolean' },
  },
  events: ownEvents(
    'cardSelection',
    'cardStripCreate',
    'contextualActionSelection',
    'copyAccountAddress',
    'itemSelection',
    'showMore',
    'toggleTask',
    'tryAgain',
  ),
};
