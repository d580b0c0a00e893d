import { type model, Runtime } from 'vkcore';
import type { UserActionId } from '../vocabulary/index.ts';
import { logGesture } from './userActionLog.ts';
import './overlay.css';

type CloseCallback = () => void;

/** Layer between the page and an element in front of it. All callers share one. */
class Overlay {
  element: HTMLElement | undefined;
  /** True if the callback has been called since the overlay was last requested. */
  hasCalledBack = false;
}

const overlay = () => Runtime.current.get(Overlay);

/** Shows the overlay, unless it's already visible. A tap hides it and calls `onClose`. */
export function showOverlay(
  onClose?: CloseCallback,
  layer?: number,
  parentSelector?: string,
  userAction?: UserActionId | model.UserActionType,
  ignoresTaps = false,
): void {
  const current = overlay();
  current.hasCalledBack = false;
  if (current.element) return;
  const element = document.createElement('div');
  element.id = 'overlay';
  element.className = 'overlay';
  if (layer !== undefined) element.style.zIndex = String(layer);
  if (!ignoresTaps) {
    element.addEventListener('click', (event) => {
      event.stopPropagation();
      if (userAction) logGesture(userAction);
      hideOverlay(onClose);
    });
  }
  current.element = element;
  ((parentSelector && document.querySelector(parentSelector)) || document.body).prepend(element);
}

/** Hides the overlay. Calls `onClose` only the first time after `showOverlay`. */
export function hideOverlay(onClose?: CloseCallback): void {
  const current = overlay();
  current.element?.remove();
  current.element = undefined;
  if (!onClose || current.hasCalledBack) return;
  current.hasCalledBack = true;
  onClose();
}
