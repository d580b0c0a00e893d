/*
 * Declares the form's properties, of which only `isChildForm` has a default, and the events that
 * its view model emits.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    items: { type: 'array' },
    isChildForm: { type: 'boolean', value: false },
    child: { type: 'object' },
    converter: { type: 'object' },
  },
  events: {
    formItemValueChange: { bubbles: false, cancelable: false },
    launchPicker: { bubbles: false, cancelable: false },
    childDispatch: { bubbles: false, cancelable: false },
  },
};
