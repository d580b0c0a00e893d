import { register } from '../../composite/register.ts';
import { MessagesViewModel } from './viewModel.ts';
import '../message/register.ts';
import './messages.css';

const view = `
<div :id="[[containerId]]" :class="[[containerClasses]]" role="region" :aria-label="[[label]]" hidden
  on-kx-before-open="[[handleBeforeOpen]]" on-kx-open="[[place]]" on-kx-close="[[handleClose]]"
  on-kx-focus="[[handleFocus]]" on-keydown="[[handleKey]]">
  <kx-bind-if test="[[$properties.messages]]">
    <kx-bind-for-each data="[[$properties.messages]]">
      <template>
        <kx-bind-template-slot name="messageTemplate" data="[[$current]]">
          <template><kx-message message="[[$current.data]]"></kx-message></template>
        </kx-bind-template-slot>
      </template>
    </kx-bind-for-each>
  </kx-bind-if>
  <kx-bind-if test="[[!$properties.messages]]"><kx-bind-slot></kx-bind-slot></kx-bind-if>
</div>`.replace(/>\s+</g, '><');

const text = { type: 'string' };
const alignment = { type: 'object', properties: { horizontal: text, vertical: text } };

register('kx-messages', {
  view: view.trim(),
  viewModel: MessagesViewModel,
  metadata: {
    properties: {
      messages: { type: 'Array<object>' },
      display: { type: 'string', enumValues: ['general', 'notification'], value: 'general' },
      position: {
        type: 'object',
        properties: { my: alignment, at: alignment, of: { type: 'string|object' }, collision: text },
      },
      translations: {
        type: 'object',
        value: {},
        properties: {
          labelLandmark: text,
          ariaLiveRegion: {
            type: 'object',
            properties: { navigationFromKeyboard: text, navigationToTouch: text, navigationToKeyboard: text },
          },
        },
      },
    },
    methods: { close: {}, closeAll: {} },
    slots: { '': {}, messageTemplate: { data: { data: { type: 'object' }, index: { type: 'number' } } } },
    extension: { _TRACK_CHILDREN: 'immediate' },
  },
});
