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
    /**
     * Messages to show with the template in the slot "messageTemplate". Without them, the area shows the messages in
     * its markup.
     */
    messages: list(object<MessageItem>()),
    /** "notification" for separate cards, "general" for bars across the area. */
    display: oneOf('general', 'notification').or('general'),
    /** Position above the page. Without it, the messages are shown within the page. */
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
