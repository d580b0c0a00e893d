/*
 * Declares the message and the progress, which starts at 0, and a cancel event that doesn't
 * bubble.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    progressMessage: { type: 'string', value: '' },
    progressValue: { type: 'number', value: 0 },
  },
  events: { cancelAction: { bubbles: false, cancelable: false } },
};
