import { isForInputMethod } from 'vdom-components/utils';
import { isLogicalAncestorOrSelf } from '../../kernel/dom/logicalTree.ts';
import { isTouchSupported } from '../../kernel/dom/recentInput.ts';
import { isChromeEvent } from '../../kernel/dom/scrollBar.ts';
import { FocusUtils } from '../../kernel/focus.ts';
import { GestureRecognizer } from '../../widget/gestures/gestureRecognizer.ts';
import type { Direction } from '../../widget/gestures/stroke.ts';
import { hasModalDialogOpen } from '../modality.ts';
import type { DrawerOptions, Edge } from './drawerOptions.ts';

const isEscape = (event: KeyboardEvent) => event.key === 'Escape' && !isForInputMethod(event);

/** Returns the direction in which a drawer closes. */
export function closingDirection(edge: Edge, isRtl: boolean): Direction {
  if (edge === 'top') return 'up';
  if (edge === 'bottom') return 'down';
  return (edge === 'start') === isRtl ? 'right' : 'left';
}

/**
 * Closes a drawer on Escape while it's still opening. Some drawers get the focus only after opening, so the key works
 * anywhere on the page. Returns a function that removes the listener.
 */
export function closeByEscape({ autoDismiss }: DrawerOptions, close: () => void): () => void {
  const ended = new AbortController();
  const listener = (event: KeyboardEvent) => {
    if (isEscape(event) && !event.defaultPrevented && !hasModalDialogOpen()) close();
  };
  if (autoDismiss !== 'none') document.addEventListener('keydown', listener, { signal: ended.signal });
  return () => ended.abort();
}

/**
 * Closes an open drawer on a swipe, on Escape, or when the user clicks or focuses something else. Returns a function
 * that removes the listeners.
 */
export function closeByUser(
  drawer: HTMLElement,
  { edge = 'start', autoDismiss }: DrawerOptions,
  isRtl: boolean,
  close: () => void,
): () => void {
  const ended = new AbortController();
  const { signal } = ended;
  const swipe = new GestureRecognizer(
    drawer,
    { swipe: closingDirection(edge, isRtl) },
    ({ pointerType, originalEvent }) => {
      if (pointerType !== 'touch') return;
      originalEvent.preventDefault();
      close();
    },
  );
  signal.addEventListener('abort', () => swipe.destroy());
  if (autoDismiss !== 'none') {
    const listener = (event: Event) => {
      const { target } = event;
      if (!(target instanceof Element) || isChromeEvent(event) || hasModalDialogOpen()) return;
      if (event.type === 'focus' && !FocusUtils.isFocusable(target)) return;
      if (!isLogicalAncestorOrSelf(drawer, target)) close();
    };
    const types = ['mousedown', 'focus', ...(isTouchSupported() ? ['touchstart'] : [])];
    for (const type of types) {
      document.documentElement.addEventListener(type, listener, { capture: true, passive: true, signal });
    }
    drawer.addEventListener('keydown', (event) => isEscape(event) && close(), { signal });
  }
  return () => ended.abort();
}
