import type { DOMUtil } from './domUtil.ts';

/** The assistant and its agents are on the left, users on the right. Right-to-left pages mirror this. */
export const MESSAGE_SIDE = { LEFT: 'left', RIGHT: 'right' } as const;
export type MessageSide = (typeof MESSAGE_SIDE)[keyof typeof MESSAGE_SIDE];

/** Creates a block for one or more messages of one sender, with the sender's avatar. */
export function wrapMessageBlock(util: DOMUtil, side: MessageSide, content: Node, icon?: string): HTMLElement {
  const block = util.createDiv(['message-block', 'flex', side]);
  if (icon) {
    const { avatarBot, avatarUser } = util.translations;
    const wrapper = util.createDiv(['icon-wrapper']);
    const title = side === MESSAGE_SIDE.LEFT ? avatarBot : avatarUser;
    wrapper.append(util.createImageIcon({ icon, title, iconCss: ['message-icon'] }));
    block.append(wrapper);
  }
  const messages = util.createDiv(['messages-wrapper']);
  const list = util.createDiv(['message-list', 'flex', 'col']);
  list.append(content);
  messages.append(list);
  block.append(messages);
  return block;
}

/** Creates a block with a single bubble. */
export function getMessageBlock(
  util: DOMUtil,
  side: MessageSide,
  content: Node,
  { icon, isError = false }: { readonly icon?: string | undefined; readonly isError?: boolean } = {},
): HTMLElement {
  const message = util.createDiv(['message']);
  const wrapper = util.createDiv(['message-wrapper']);
  const bubble = util.createDiv(['message-bubble', ...(isError ? ['error'] : [])]);
  bubble.append(content);
  wrapper.append(bubble);
  message.append(wrapper);
  return wrapMessageBlock(util, side, message, icon);
}
