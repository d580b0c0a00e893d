import type { RawPayload, TextPayload } from '../../core/messages.ts';
import { MESSAGE_SIDE } from '../dom/messageFrames.ts';
import { MessageComponent } from './messageComponent.ts';

export class TextMessageComponent extends MessageComponent<TextPayload> {
  protected createContent(): HTMLElement {
    // Only the assistant sends HTML. The user's text is shown exactly as typed.
    const emHTML = this.side === MESSAGE_SIDE.LEFT;
    const hasMarkup = emHTML && /<[a-z]/i.test(this.payload.text);
    const text = this.util.createDiv(hasMarkup ? [] : ['plain-text'], '');
    text.append(this.util.linkify(this.payload.text, { emHTML, emVideo: true }));
    return text;
  }
}

/** Shows data as JSON, because the client has no other way to display it. */
export class RawMessageComponent extends MessageComponent<RawPayload> {
  protected createContent(): HTMLElement {
    return this.util.createElement('span', [], JSON.stringify(this.payload.payload));
  }
}
