/*
 * Builds the entries that the chat shows among its messages without a payload from the
 * conversation: loading messages and notices. Both create their content first and then pass it to
 * `getMessageBlock`, which adds the frame and the avatar for the given side.
 */
import type { DOMUtil } from '../dom/domUtil.ts';
import { getMessageBlock, MESSAGE_SIDE, type MessageSide } from '../dom/messageFrames.ts';
import { createAttachmentFrame } from '../messages/attachmentFrame.ts';

const avatarFor = (util: DOMUtil, side: MessageSide) =>
  util.getAvatar(side === MESSAGE_SIDE.LEFT ? 'avatarBot' : 'avatarUser');

export function createSpinner(util: DOMUtil): HTMLElement {
  const spinner = util.createDiv(['spinner']);
  // The circle leaves 6 units to each edge of the box (32 - 26), which gives its stroke room.
  const icon = '<svg viewBox="0 0 64 64"><circle cx="32" cy="32" r="26"/></svg>';
  spinner.append(util.createImageIcon({ icon }));
  return spinner;
}

/** Creates a message with a spinner, to show during an upload or while the location is being determined. */
export function createLoadingMessage(util: DOMUtil, side: MessageSide, text: string): HTMLElement {
  const { element, placeholder } = createAttachmentFrame(util, text);
  placeholder.append(createSpinner(util));
  return getMessageBlock(util, side, element, { icon: avatarFor(util, side) });
}

export interface NoticeOptions {
  readonly title: string;
  readonly text: string;
  readonly icon?: string;
  /**
   * Counts as true if left out, so a notice that is not about an error must pass `false`.
   */
  readonly isError?: boolean;
}

/** Creates a notice to show among the messages, for example about a failed upload. */
export function createNotice(
  util: DOMUtil,
  side: MessageSide,
  { title, text, icon, isError = true }: NoticeOptions,
): HTMLElement {
  // The class for the icon layout is added only together with an icon, so a notice without one has
  // no gap.
  const content = util.createDiv(['message-content', ...(icon ? ['message-with-icon'] : [])]);
  if (icon) {
    const wrapper = util.createDiv(['message-icon']);
    wrapper.append(util.createImageIcon({ icon }));
    content.append(wrapper);
  }
  const body = util.createDiv(['message-text']);
  body.append(util.createDiv(['message-title'], title), util.createDiv(['message-description'], text));
  content.append(body);
  return getMessageBlock(util, side, content, { icon: avatarFor(util, side), isError });
}
