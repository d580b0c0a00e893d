import type { Rectangle } from '../geom/rectangle.ts';
import type { EventManager } from '../input/eventManager.ts';
import { SimpleObjPeer } from '../input/simpleObjPeer.ts';
import type { Container } from '../scene/container.ts';
import type { CSSStyle } from '../style/cssStyle.ts';
import { MultilineText } from '../text/multilineText.ts';
import { TextUtils } from '../text/textUtils.ts';

/**
 * Shows a text in the center of a box to explain why it's empty. If there's no room, the returned text isn't in the
 * container.
 */
export function renderEmptyText(
  container: Container,
  text: string,
  { x, y, w, h }: Rectangle,
  eventManager?: EventManager,
  style?: CSSStyle,
): MultilineText {
  const message = new MultilineText(container.getCtx(), text, x + w / 2, y + h / 2);
  message.setCSSStyle(style);
  message.alignCenter();
  message.alignMiddle();
  const availableWidth = w - 2 * TextUtils.EMPTY_TEXT_BUFFER;
  if (!TextUtils.fitText(message, availableWidth, Number.POSITIVE_INFINITY, container, 0)) return message;
  // Centers the text again, now that the number of lines is known.
  message.setY(y + h / 2);
  if (message.isTruncated()) eventManager?.associate(message, new SimpleObjPeer(text));
  // Lets screen readers read this text. Other texts of a drawing are hidden from them, because they're read with their
  // items.
  for (const node of [message, ...message.getTextLines()]) node.setAriaProperty('hidden', undefined);
  return message;
}
