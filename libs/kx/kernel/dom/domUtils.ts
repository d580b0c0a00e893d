import { AgentUtils } from '../agent.ts';

export { cleanHtml, isHTMLContent } from './cleanHtml.ts';
export { getCSSLengthAsFloat, getCSSLengthAsInt } from './cssLength.ts';
export {
  getLogicalChildPopup,
  isAncestor,
  isAncestorOrSelf,
  isLogicalAncestorOrSelf,
  setLogicalParent,
} from './logicalTree.ts';
export { type FocusableOptions, makeFocusable } from './makeFocusable.ts';
export { getReadingDirection } from './readingDirection.ts';
export {
  isTouchSupported,
  PRESS_HOLD_THRESHOLD,
  recentPointer,
  recentTouchEnd,
  recentTouchStart,
} from './recentInput.ts';
export { addResizeListener, fixResizeListeners, removeResizeListener } from './resize/resizeListeners.ts';
export { calculateScrollLeft, getScrollBarWidth, isChromeEvent } from './scrollBar.ts';
export { validateURL } from './validateUrl.ts';

/** Returns false if a listener prevented the event's default. */
export function dispatchEvent(target: EventTarget, event: Event): boolean {
  return target.dispatchEvent(event);
}

/** Whether the modifier key for commands is pressed: Command on Apple devices, Control on others. */
export function isMetaKeyPressed(event: KeyboardEvent | MouseEvent | TouchEvent): boolean {
  const { MAC, IOS } = AgentUtils.OS;
  const { os } = AgentUtils.getAgentInfo();
  return os === MAC || os === IOS ? event.metaKey : event.ctrlKey;
}

/** Whether a text can be used in a selector as the id of an element, without escaping. */
export function isValidIdentifier(text: string): boolean {
  return text !== '' && CSS.escape(text) === text;
}

/** Replaces a wrapper with the element inside it. */
export function unwrap(element: Element, wrapper: Element): void {
  wrapper.replaceWith(element);
}
