/*
 * Hands the custom element bridge the Popup class, together with a runtime description of the
 * element's properties, events and methods. Registration is a side effect of importing the module,
 * which exports nothing.
 */
import { register } from '../../widget/bridge/customElementBridge.ts';
import { Popup } from './popup.ts';

/**
 * Shared by `my` and `at`, so a change here affects both.
 */
const alignment = { type: 'object', properties: { horizontal: { type: 'string' }, vertical: { type: 'string' } } };

// The names and enum values repeat those of `kxPopup` in popupElementOptions.ts. Nothing derives
// one from the other, so both must change together.
register('kx-popup', {
  metadata: {
    properties: {
      position: {
        type: 'object',
        properties: {
          my: alignment,
          at: alignment,
          offset: { type: 'object', properties: { x: { type: 'number' }, y: { type: 'number' } } },
          of: { type: 'string|object' },
          collision: { type: 'string' },
        },
      },
      autoDismiss: { type: 'string', enumValues: ['focusLoss', 'none'] },
      modality: { type: 'string', enumValues: ['modeless', 'modal'] },
      initialFocus: { type: 'string', enumValues: ['none', 'firstFocusable', 'popup'] },
      tail: { type: 'string' },
      chrome: { type: 'string' },
      animation: { type: 'object' },
      translations: { type: 'object' },
    },
    events: {
      kxBeforeOpen: {},
      kxOpen: {},
      kxBeforeClose: {},
      kxClose: {},
      kxAnimateStart: {},
      kxAnimateEnd: {},
    },
    methods: { open: {}, close: {}, isOpen: {}, refresh: {}, getNodeBySubId: {}, getSubIdByNode: {} },
    extension: { _WIDGET: Popup },
  },
});
