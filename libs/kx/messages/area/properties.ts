import { type ElementOf, element, type PropertiesOf } from '../../elements/element.ts';
import { either, list, object, oneOf, record, string, type ValueOf } from '../../elements/property.ts';
import type { PositionRequest } from '../../popup/position/types.ts';
import type { MessageItem } from '../message/item.ts';
import type { MessagesViewModel } from './viewModel.ts';

const alignment = record({ horizontal: string, vertical: string });
const announcements = record({
  navigationFromKeyboard: string,
  navigationToTouch: string,
  navigationToKeyboard: string,
});

export const kxMessages = element(
  'kx-messages',
  {
    /** The template in the slot "messageTemplate" shows each of them. Without this, the area shows what is written in it. */
    messages: list(object<MessageItem>()),
    /** "notification" for cards of their own, "general" for bars across the area. */
    display: oneOf('general', 'notification').or('general'),
    /** Where the messages lie above the page. Without it they stand in the page. */
    position: record({
      my: alignment,
      at: alignment,
      of: either(string, object()),
      collision: string,
    }).as<PositionRequest>(),
    translations: record({ labelLandmark: string, ariaLiveRegion: announcements }).or({}),
  },
  {
    methods: ['close', 'closeAll'],
    slots: { '': {}, messageTemplate: { data: { data: { type: 'object' }, index: { type: 'number' } } } },
    extension: { _TRACK_CHILDREN: 'immediate' },
  },
);

export type AreaProperties = PropertiesOf<typeof kxMessages>;
export type Announcement = keyof ValueOf<typeof announcements>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-messages': ElementOf<typeof kxMessages, MessagesViewModel>;
  }
}
