import { focusReplacement } from './replacement.ts';

/**
 * Keeps the focus in an element when the focused part is moved, or drawn again with the same text. If it's removed, the
 * next part gets the focus. Browsers would focus nothing.
 *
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
    // If the part is being removed or moved, the observer needs to know it.
    await undefined;
    await undefined;
    if (focused?.isConnected && !focused.contains(document.activeElement)) focused = undefined;
  };
  const observer = new MutationObserver(() => {
    const before = parts;
    parts = getParts();
    const previous = focused;
    if (!previous || document.activeElement !== document.body) return;
    const text = previous.textContent?.trim();
    const isRedrawn = (part: HTMLElement) => !before.includes(part) && !!text && part.textContent?.trim() === text;
    const same = parts.find((part) => part === previous || isRedrawn(part));
    const control = same && findControl(same);
    if (control) {
      control.focus({ preventScroll: true });
      return;
    }
    if (element.contains(previous)) return;
    focused = undefined;
    const find = (part: HTMLElement) => findControl(part) ?? [];
    const next = parts.slice(before.indexOf(previous)).flatMap(find)[0] ?? parts.flatMap(find).at(-1);
    if (next) focusReplacement(next);
  });
  element.addEventListener('focusin', handleFocus, { signal });
  element.addEventListener('focusout', handleBlur, { signal });
  observer.observe(element, { childList: true, subtree: true });
  signal.addEventListener('abort', () => observer.disconnect());
}
