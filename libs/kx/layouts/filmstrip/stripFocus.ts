import { FocusUtils } from '../../kernel/focus.ts';

function focusedIn(strip: HTMLElement): HTMLElement | undefined {
  const focused = document.activeElement;
  return focused instanceof HTMLElement && focused !== strip && strip.contains(focused) ? focused : undefined;
}

/** Runs what moves items. The one that has the focus loses it on the way, and gets it back. */
export function restoringFocus(strip: HTMLElement, move: () => void): void {
  const focused = focusedIn(strip);
  move();
  if (focused && document.activeElement !== focused) focused.focus({ preventScroll: true });
}

/** Runs what turns to a page. The focus goes there, too, when it was on something that vanishes. */
export function takingFocusAlong(strip: HTMLElement, page: HTMLElement | undefined, turn: () => void): void {
  const focused = focusedIn(strip);
  turn();
  if (!focused || focused.checkVisibility()) return;
  const stop = (page && FocusUtils.getFirstTabStop(page)) ?? strip;
  stop.focus({ preventScroll: true });
}
