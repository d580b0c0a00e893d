import { FocusUtils } from '../../kernel/focus.ts';

/**
 * Moves the focus into an open drawer: to the element with `autofocus`, to the first tab stop, or to the drawer itself.
 */
export function focusDrawer(drawer: HTMLElement): void {
  const autofocused = drawer.querySelector<HTMLElement>('[autofocus]');
  (autofocused ?? FocusUtils.getFirstTabStop(drawer) ?? drawer).focus({ preventScroll: true });
}

/**
 * Remembers the focused element. Returns a function that restores the focus, to an ancestor if the element no longer
 * exists.
 */
export function rememberFocus(): () => void {
  const focusedAndAncestors: HTMLElement[] = [];
  for (let { activeElement: each } = document; each && each !== document.body; each = each.parentElement) {
    if (each instanceof HTMLElement) focusedAndAncestors.push(each);
  }
  return () => {
    const target = focusedAndAncestors.find((element) => element.isConnected && FocusUtils.isFocusable(element));
    target?.focus({ preventScroll: true });
  };
}
