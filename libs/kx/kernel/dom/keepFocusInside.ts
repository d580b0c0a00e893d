import { focusReplacement } from './replacement.ts';

/**
 * Moves the focus to the next part of an element when the focused one is removed. Browsers would focus nothing.
 * `findControl` returns the control to focus in a part, or undefined if the part can't be used.
 */
export function keepFocusInside(
  element: HTMLElement,
  getParts: () => readonly HTMLElement[],
  findControl: (part: HTMLElement) => HTMLElement | undefined,
  signal: AbortSignal,
): void {
  let parts: readonly HTMLElement[] = [];
  /** Still set after the part was removed. */
  let focused: HTMLElement | undefined;
  const handleFocus = ({ target }: FocusEvent) => {
    parts = getParts();
    focused = parts.find((part) => target instanceof Node && part.contains(target));
  };
  const handleBlur = async () => {
    // If the part is being removed, it's still in the page now.
    await undefined;
    if (focused?.isConnected && !focused.contains(document.activeElement)) focused = undefined;
  };
  const observer = new MutationObserver(() => {
    const index = focused ? parts.indexOf(focused) : -1;
    parts = getParts();
    if (!focused || element.contains(focused)) return;
    focused = undefined;
    if (document.activeElement !== document.body) return;
    const find = (part: HTMLElement) => findControl(part) ?? [];
    const next = parts.slice(index).flatMap(find)[0] ?? parts.flatMap(find).at(-1);
    if (next) focusReplacement(next);
  });
  element.addEventListener('focusin', handleFocus, { signal });
  element.addEventListener('focusout', handleBlur, { signal });
  observer.observe(element, { childList: true, subtree: true });
  signal.addEventListener('abort', () => observer.disconnect());
}
