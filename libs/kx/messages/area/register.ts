/*
 * Registers the message area with its view model and a view whose root is a region that starts
 * hidden. With a list, the view renders the message template, or a plain message, for each item.
 * Otherwise it shows the children from the markup.
 */
import { register } from '../../composite/register.ts';
import { kxMessages } from './properties.ts';
import { MessagesViewModel } from './viewModel.ts';
import '../message/register.ts';
import './messages.css';

/**
 * `on-kx-focus` receives the `kxFocus` event that `MessagesNavigation` dispatches for F6.
 */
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

register(kxMessages.tag, { view: view.trim(), viewModel: MessagesViewModel, metadata: kxMessages.metadata });
