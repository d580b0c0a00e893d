/** Elements that can get the focus by a press. */
const focusable = 'input, textarea, select, button, a[href], [tabindex]';

/** Events that were sent to another element than the one under the pointer. */
const redirected = new WeakSet<Event>();

export const isRedirected = (event: Event): boolean => redirected.has(event);

/** Focuses the control that contains a pressed element, as browsers do. */
export function focusPressed(pressed: Element | undefined): void {
  pressed?.closest<HTMLElement>(focusable)?.focus({ preventScroll: true });
}

/** Sends an event of a press to another element. */
export function redirect(event: MouseEvent, target: Element): void {
  event.stopImmediatePropagation();
  const copy = copyAs(event.type, event);
  redirected.add(copy);
  if (!target.dispatchEvent(copy)) event.preventDefault();
}

/** Sends a press that has just begun, and its click, to another element than the one under the pointer. */
export function redirectPress(start: PointerEvent, target: Element): void {
  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  const forward = (event: MouseEvent) => {
    if (!event.isTrusted) return;
    redirect(event, target);
    // Otherwise, the browser would also focus or click what is under the pointer.
    event.preventDefault();
    if (event.type === 'mousedown') focusPressed(target);
    if (event.type === 'click') ended.abort();
  };
  for (const type of ['pointerup', 'mousedown', 'mouseup', 'click', 'contextmenu'] as const)
    window.addEventListener(type, forward, options);
  const stop = (event: Event) => event.stopImmediatePropagation();
  for (const type of ['touchstart', 'touchend']) window.addEventListener(type, stop, { ...options, passive: true });
  // Swipes and long presses end without a click.
  for (const type of ['pointerdown', 'pointercancel'] as const)
    window.addEventListener(type, ({ isTrusted }) => isTrusted && ended.abort(), options);
  redirect(start, target);
}

/** Returns an event of another type at the same place, with the same pointer and keys. */
export function copyAs(type: string, event: MouseEvent): PointerEvent {
  const { button, buttons, clientX, clientY, screenX, screenY, ctrlKey, shiftKey, altKey, metaKey } = event;
  const { pointerId = 0, pointerType = 'mouse', isPrimary = true } = event instanceof PointerEvent ? event : {};
  const place = { button, buttons, clientX, clientY, screenX, screenY };
  const modifiers = { ctrlKey, shiftKey, altKey, metaKey };
  const flags = { bubbles: true, cancelable: true, composed: true, view: window, detail: type === 'dblclick' ? 2 : 1 };
  return new PointerEvent(type, { ...flags, ...place, ...modifiers, pointerId, pointerType, isPrimary });
}
