/** Movement of the pointer between press and release that still counts as a click, in pixels. */
export const clickTolerance = 8;

/** Maximum time between a release and the browser's click, in milliseconds. On touch screens, the click comes later. */
const clickTimeout = 100;

const controls =
  'a, button, input, label, select, summary, textarea, [role=button], [role=checkbox], [role=combobox], [role=menuitem], [role=radio], [role=slider], [role=switch], [role=tab], .kx-collapsible-pressable, .kx-slider-container, .kx-text-field-container';

/** Controls that Space clicks when it's released. */
const clickedBySpace =
  'button, summary, [role=button], [role=checkbox], [role=radio], [role=switch], input:is([type=button], [type=checkbox], [type=radio], [type=reset], [type=submit])';

/** Controls that Enter clicks. */
const clickedByEnter = 'a[href], summary, button, [role=button], input:is([type=button], [type=reset], [type=submit])';

let pressed: Element | undefined;
/** The pressed element and those around it, as they were when the press began. */
let pressedPath: readonly EventTarget[] = [];
let timer: ReturnType<typeof setTimeout> | undefined;
/** The field for which the user is choosing a file. Its press goes on until the dialog closes. */
let fileField: Element | undefined;
const callbacks = new Set<() => void>();

function end(): void {
  pressed = undefined;
  fileField = undefined;
  pressedPath = [];
  const pending = [...callbacks];
  callbacks.clear();
  for (const callback of pending) callback();
}

// These listeners are never removed. They must exist before the first press, because callers only ask during it.
if (typeof window !== 'undefined') {
  const options = { capture: true, passive: true };
  const endAfter = (delay: number) => {
    clearTimeout(timer);
    timer = setTimeout(end, delay);
  };
  const handlePress = (event: Event) => {
    clearTimeout(timer);
    fileField = undefined;
    pressed = event.target instanceof Element ? event.target : undefined;
    pressedPath = event.composedPath();
  };
  const handleClick = (event: Event) => {
    // Listeners of the click may already change what was pressed.
    pressed = undefined;
    // Enter clicks a button without a press.
    if (pressedPath.length === 0) pressedPath = event.composedPath();
    endAfter(0);
  };
  /** Scripts can also open the dialog, when the user presses a button. */
  const handleFileDialog = ({ target, defaultPrevented }: Event) => {
    if (defaultPrevented || !(target instanceof Element && target.matches('[type="file"]:enabled'))) return;
    clearTimeout(timer);
    fileField = target;
    pressed = target;
  };
  const isSpaceOnControl = ({ key, target }: KeyboardEvent) =>
    key === ' ' && target instanceof Element && target.matches(clickedBySpace);
  window.addEventListener('pointerdown', handlePress, options);
  window.addEventListener('keydown', (event) => isSpaceOnControl(event) && handlePress(event), options);
  window.addEventListener('keyup', ({ key }) => key === ' ' && pressed && endAfter(clickTimeout), options);
  // The user has switched to another window, which gets the release.
  window.addEventListener('blur', ({ target }) => target === window && !fileField && endAfter(0), options);
  for (const type of ['pointerup', 'pointercancel'])
    window.addEventListener(type, () => endAfter(clickTimeout), options);
  for (const type of ['click', 'drop']) window.addEventListener(type, handleClick, options);
  window.addEventListener('click', handleFileDialog, { passive: true });
  for (const type of ['change', 'cancel'])
    window.addEventListener(type, ({ target }) => target === fileField && endAfter(0), options);
}

/** Returns the control that contains an element. */
export function findControl(element: Element): Element | undefined {
  return element.closest(controls) ?? undefined;
}

/** Whether a key presses the focused control, such as a button in a row. Rows must leave such keys to it. */
export function isForControl({ key, target }: KeyboardEvent, row: Element): boolean {
  const isPress = key === ' ' || key === 'Enter';
  return isPress && target instanceof Element && target !== row && row.contains(target) && target.matches(controls);
}

/** Whether a key clicks a control when the control has the focus. */
export function isClickedBy(control: Element, key: string): boolean {
  if (control.matches('[role^=menuitem]')) return key === ' ' || key === 'Enter';
  return (key === ' ' && control.matches(clickedBySpace)) || (key === 'Enter' && control.matches(clickedByEnter));
}

/**
 * Returns the element on which the user is holding the mouse button, a finger or Space, until its click arrives, or the
 * field for which they are choosing a file.
 */
export function getPressedElement(): Element | undefined {
  return pressed;
}

/** Whether the user is pressing something in the element, even if that was removed since. */
export function isPressedIn(element: Element): boolean {
  return pressed !== undefined && pressedPath.includes(element);
}

/** Whether the click that is being handled began with a press in the element. */
export function wasPressedIn(element: Element): boolean {
  return pressedPath.includes(element);
}

/** Whether a click or a drop is being handled. Current changes then come from the user. */
export function isHandlingAction(): boolean {
  return !pressed && pressedPath.length > 0;
}

/** Waits while the user is pressing something in an element. Call this before you replace what they may be pressing. */
export async function whenNotPressed(element: Element): Promise<void> {
  while (pressed && element.contains(pressed)) await new Promise<void>(whenReleased);
}

/** Calls back when the current press has ended and its click has been handled. */
export function whenReleased(callback: () => void): void {
  callbacks.add(callback);
}
