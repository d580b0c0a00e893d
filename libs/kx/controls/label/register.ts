/*
 * Registers the `kx-label` tag with the bridge, and names `Label` as its widget, a `label` as its
 * inner element, and the properties, methods and attributes that belong to it.
 */
import { register } from '../../widget/bridge/customElementBridge.ts';
import { Label, watchedAttributes } from './label.ts';

register('kx-label', {
  metadata: {
    properties: {
      for: { type: 'string' },
      showRequired: { type: 'boolean', value: false },
      help: { type: 'object', properties: { definition: { type: 'string' }, source: { type: 'string' } } },
      labelId: { type: 'string' },
      translations: { type: 'object' },
    },
    methods: { refresh: {}, getNodeBySubId: {}, getSubIdByNode: {} },
    extension: { _WIDGET: Label, _INNER_ELEM: 'label', _WATCHED_ATTRS: watchedAttributes },
  },
});
