/*
 * Binds the `kx-menu` tag to the `Menu` class through the custom element bridge, and declares the
 * element's properties, events and methods. The values listed for `display` and `initialFocus`
 * also stand in menuOptions.ts, so keep them in step.
 */
import { register } from '../../widget/bridge/customElementBridge.ts';
import { Menu } from './menu.ts';
import '../../widget/option/option.ts';

register('kx-menu', {
  metadata: {
    properties: {
      openOptions: {
        type: 'object',
        properties: {
          display: { type: 'string', enumValues: ['dropDown', 'sheet'] },
          initialFocus: { type: 'string', enumValues: ['none', 'menu', 'firstItem'] },
          launcher: { type: 'string|object' },
          position: { type: 'object' },
        },
      },
      disabled: { type: 'boolean' },
    },
    events: { kxBeforeOpen: {}, kxOpen: {}, kxClose: {}, kxAction: {} },
    methods: { open: {}, close: {}, refresh: {} },
    extension: { _WIDGET: Menu },
  },
});
