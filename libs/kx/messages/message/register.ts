/*
 * Makes the message element available by joining its template, view model and metadata under its
 * tag. Names in double brackets refer to members of `MessageViewModel`, so renaming one there
 * means renaming it here. The container starts `hidden` until the message is opened, and must stay
 * the template's first element, because the view model finds it by that position.
 */
import { register } from '../../composite/register.ts';
import { kxMessage } from './properties.ts';
import { MessageViewModel } from './viewModel.ts';
import './message.css';

/**
 * Uses block elements, because screen readers join adjacent inline texts. The timestamp can appear later than the rest,
 * and must not make screen readers repeat the message.
 */
const view = `
<div :id="[[containerId]]" :class="[[containerClasses]]" :role="[[role]]" hidden tabindex="-1"
  on-keydown="[[handleKey]]" on-swipe="[[handleSwipe]]">
  <div class="kx-message-card">
    <span :class="[[iconClasses]]" :style="[[iconStyle]]" :title="[[createdAt]]" aria-hidden="true"></span>
    <div class="kx-message-text">
      <kx-bind-if test="[[category]]">
        <div class="kx-message-category"><kx-bind-text value="[[category]]"></kx-bind-text></div>
      </kx-bind-if>
      <kx-bind-if test="[[summary]]">
        <div class="kx-message-summary"><kx-bind-text value="[[summary]]"></kx-bind-text></div>
      </kx-bind-if>
      <kx-bind-if test="[[hasDetail]]">
        <div class="kx-message-detail">
          <kx-bind-slot name="detail"><kx-bind-text value="[[detail]]"></kx-bind-text></kx-bind-slot>
        </div>
      </kx-bind-if>
      <div class="kx-message-timestamp" aria-live="off"><kx-bind-text value="[[timestamp]]"></kx-bind-text></div>
    </div>
    <kx-bind-if test="[[isClosable]]">
      <button type="button" :class="[[closeClasses]]" :aria-label="[[closeLabel]]" on-click="[[closeByUser]]">
        <span class="vkm-icon" aria-hidden="true">close</span>
      </button>
    </kx-bind-if>
  </div>
</div>`.replace(/>\s+</g, '><');

// The replacement above only removes white space between two tags, so `trim` is needed for the
// line break before the first one.
register(kxMessage.tag, { view: view.trim(), viewModel: MessageViewModel, metadata: kxMessage.metadata });
