import type { RawPayload, TextPayload } from '../../core/messages.ts';
import { MESSAGE_SIDE } from '../dom/messageFrames.ts';
import { MessageComponent } from './messageComponent.ts';

export class TextMessageComponent extends MessageComponent<TextPayload> {
  protected createContent(): Node {
    const text = this.util.createDiv([], '');
    // Only the assistant writes markup. What users type is shown as they typed it.
    const emHTML = this.side === MESSAGE_SIDE.LEFT;
    text.append(this.util.linkify(this.payload.text, { emHTML, emVideo: true }));
    return text;
  }
}

/** Shows data that the client has no other way to show. */
export class RawMessageComponent extends MessageComponent<RawPayload> {
  protected createContent(): Node {
    return this.util.createElement('span', [], JSON.stringify(this.payload.payload));
  }
}
