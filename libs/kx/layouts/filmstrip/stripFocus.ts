import { FocusUtils } from '../../kernel/focus.ts';

function focusedIn(strip: HTMLElement): HTMLElement | undefined {
  const focused = document.activeElement;
  return focused instanceof HTMLElement && focused !== strip && strip.contains(focused) ? focused : undefined;
}

/** Runs a function that moves items in the document, and restores the focus if it was in one of them. */
export function restoreFocusAfter(strip: HTMLElement, move: () => void): void {
  const focused = focusedIn(strip);
  move();
  if (focused && document.activeElement !== focused) focused.focus({ preventScroll: true });
}

/** Runs a function that turns to a page. Moves the focus to this page if turning has hidden the focused element. */
export function moveFocusWithPage(strip: HTMLElement, page: HTMLElement | undefined, turn: () => void): void {
  const focused = focusedIn(strip);
  turn();
  if (!focused || focused.checkVisibility()) return;
  const tabStop = (page && FocusUtils.getFirstTabStop(page)) ?? strip;
  tabStop.focus({ preventScroll: true });
}
