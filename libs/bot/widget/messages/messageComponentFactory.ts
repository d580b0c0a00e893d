/*
 * Chooses the component that renders a conversation message. `fromMessage` derives the side from
 * the sender, adds it to the render options, and lets `componentFor` pick a class by payload type.
 * The result is not rendered yet, so the caller can attach handlers first. Location messages are
 * implemented here too, as an attachment frame with a link to a map.
 */
import { type ConversationMessage, isSkillMessage, type LocationPayload, type Payload } from '../../core/messages.ts';
import type { DOMUtil } from '../dom/domUtil.ts';
import { MESSAGE_SIDE } from '../dom/messageFrames.ts';
import { createAttachmentFrame, createAttachmentIcon, createIconLink } from './attachmentFrame.ts';
import { AttachmentMessageComponent } from './attachmentMessage.ts';
import { CardMessageComponent } from './cardMessage.ts';
import { FeedbackComponent } from './feedbackMessage.ts';
import { MessageComponent, type MessageContext, type MessageRenderOptions } from './messageComponent.ts';
import { FormMessageComponent, TableFormMessageComponent, TableMessageComponent } from './tabularMessages.ts';
import { RawMessageComponent, TextMessageComponent } from './textMessage.ts';

const zoom = 12;
/**
 * Sets the marker and the center of the map to the same point: 1 and 2 give
 * `?mlat=1&mlon=2#map=12/1/2`.
 */
const getMapAddress = (latitude: number, longitude: number) =>
  `https://www.openstreetmap.org/?mlat=${latitude}&mlon=${longitude}#map=${zoom}/${latitude}/${longitude}`;

class LocationMessageComponent extends MessageComponent<LocationPayload> {
  protected createContent(): HTMLElement {
    const { util } = this;
    const { title, url } = this.payload.location;
    // The payload is unchecked, so the coordinates may be strings.
    const [latitude, longitude] = [Number(this.payload.location.latitude), Number(this.payload.location.longitude)];
    // An empty title also falls back to the coordinates: 1 and 2 become "1.0000, 2.0000".
    const name = title || `${latitude.toFixed(4)}, ${longitude.toFixed(4)}`;
    const { element, placeholder, controls } = createAttachmentFrame(util, name, this.hasActions());
    placeholder.append(createAttachmentIcon(util, util.getIcon('shareMenuLocation')));
    const look = { icon: util.getIcon('externalLink'), title: this.translations.openMap };
    // An address in the payload takes precedence over the one made from the coordinates.
    const link = createIconLink(util, url || getMapAddress(latitude, longitude), look);
    // The map link is left out if the message has buttons of its own, and also if no link could be
    // created.
    if (link && !this.hasActions()) controls.append(link);
    return element;
  }
}

/**
 * The `type` decides which class gets the payload, and nothing here checks the other fields. A new
 * payload type needs a case here, or its messages end in the error below.
 */
function componentFor(context: MessageContext, payload: Payload): MessageComponent {
  switch (payload.type) {
    case 'text':
      // Star ratings arrive as ordinary text messages, and only this extension sets them apart.
      return payload.channelExtensions?.displayType === 'stars'
        ? new FeedbackComponent(context, payload)
        : new TextMessageComponent(context, payload);
    case 'postback':
      // Shows the label of the pressed button as the user's message.
      return new TextMessageComponent(context, { type: 'text', text: payload.text ?? '' });
    case 'attachment':
      return new AttachmentMessageComponent(context, payload);
    case 'card':
      return new CardMessageComponent(context, payload);
    case 'location':
      return new LocationMessageComponent(context, payload);
    case 'table':
      return new TableMessageComponent(context, payload);
    case 'form':
      return new FormMessageComponent(context, payload);
    case 'tableForm':
      return new TableFormMessageComponent(context, payload);
    case 'raw':
      return new RawMessageComponent(context, payload);
    default:
      throw new Error(`Wrong message payload type:${payload.type}`);
  }
}

export const MessageComponentFactory = {
  /**
   * Returns the component that renders a message. This method and the component's `render` throw if the type isn't
   * supported or the payload doesn't match it.
   */
  fromMessage(util: DOMUtil, message: ConversationMessage, options: MessageRenderOptions = {}): MessageComponent {
    const side = isSkillMessage(message) ? MESSAGE_SIDE.LEFT : MESSAGE_SIDE.RIGHT;
    // `util` and `side` come after the spread, so the options can't replace them.
    return componentFor({ ...options, util, side }, message.messagePayload);
  },
};

/** Whether a message asks for a star rating. */
export const isFeedbackComponent = (component: MessageComponent): component is FeedbackComponent =>
  component instanceof FeedbackComponent;
