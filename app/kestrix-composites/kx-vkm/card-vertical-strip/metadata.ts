/*
 * Adds the two properties of the address checkbox to those that both strips share, and builds the
 * event descriptors, including "copyAccountAddress", from their names.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';
import { describeEvents, stripProperties } from '../shared/strip/stripMetadata.ts';

export const metadata: ElementMetadata = {
  properties: {
    ...stripProperties,
    showUseAccountAddressCheckbox: { type: 'boolean' },
    copyPrimaryAddressValue: { type: 'boolean' },
  },
  events: describeEvents(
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
