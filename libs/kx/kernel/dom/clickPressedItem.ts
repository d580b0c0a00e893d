import { Context } from '../busy/context.ts';
import { findRedrawn, pathTo } from './pathInItem.ts';
import { clickTolerance, findControl, wasPressedIn } from './press.ts';
import { drawingTimeout } from './redrawnControl.ts';
import { findPart, SeenItems } from './seenItems.ts';

const focusable = 'input, textarea, select, button, a[href], [tabindex]';

/** Elements for which `clickPressedItem` was called, with a function that remembers where their items are. */
const roots = new WeakMap<Element, () => void>();

/** Presses that were sent to another element than the one under the pointer. */
const redirectedPresses = new WeakSet<Event>();

interface Items<Key> {
  /** Returns the key of the item that contains an element. */
  findKey(target: EventTarget | null): Key | undefined;
  /**
   * Returns the current element of an item, even if it's hidden. Undefined if the item no longer exists, or isn't
   * drawn.
   */
  findElement(key: Key): Element | undefined;
  /** Returns the drawn items, for `rememberItems`. Those that cover others come first. */
  getDrawn?(): readonly (readonly [Key, Element])[];
  /**
   * Clicks an item that has left the visible part of the collection, and isn't drawn there. Does nothing if the item no
   * longer exists.
   */
  clickUndrawn?(key: Key, event: PointerEvent): void;
  /**
   * True if the items are single controls, which only need help if they have moved or disappeared. All other clicks are
   * left to the browser.
   */
  readonly areControls?: boolean;
}

interface Place {
  readonly item: Element | undefined;
  readonly box: DOMRect | undefined;
  readonly x: number;
  readonly y: number;
}

interface Press<Key> {
  /** Undefined if the user has pressed none of the items. */
  readonly key: Key | undefined;
  readonly target: Element;
  /** Position of the target in the item, as the index of each child on the way there. */
  readonly path: readonly number[];
  readonly x: number;
  readonly y: number;
  /** Positions of the item and of the pointer when the pointer was last inside the item. */
  inside: Place;
  /** Whether the control is in an item of a collection, which finds both again after they are redrawn. */
  readonly isInItem: boolean;
  /**
   * True after the pointer was released near the press. On touch screens, the events that follow can have another
   * place: browsers move them to the nearest control.
   */
  isReleased?: boolean;
  /** True if the browser would have focused another item. */
  needsFocus?: boolean;
  /** True if the press was sent to another element than the one under the pointer. */
  readonly isRedirected: boolean;
}

/**
 * Call this before data moves items of a collection for which `clickPressedItem` was called. Users press where they have
 * seen an item, so for a moment, presses still reach the one that was there.
 */
export function rememberItems(root: Element): void {
  roots.get(root)?.();
}

/**
 * Makes sure that clicks, double clicks and requests for a context menu reach the item that the user has pressed. If
 * items move or are drawn again before the release, browsers report a click on another item, on the element that
 * contains both, or none at all.
 */
export function clickPressedItem<Key>(root: HTMLElement, items: Items<Key>, signal: AbortSignal): void {
  let press: Press<Key> | undefined;
  /** Defined during a press. Lists that were removed from the page must not keep listening to the window. */
  let listening: AbortController | undefined;
  /** Keys of the last two presses. Stay undefined for controls, which would otherwise remain in memory. */
  let previousKey: Key | undefined;
  let lastKey: Key | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Whether the last click was replaced. The browser's double click then has the wrong target, too. */
  let isReplaced = false;
  const seenItems = new SeenItems<Key>(() => items.getDrawn?.() ?? []);

  const elementOf = (key: Key | undefined) => (key === undefined ? undefined : items.findElement(key));

  const placeOf = (key: Key | undefined, { clientX: x, clientY: y }: MouseEvent): Place => {
    const item = elementOf(key);
    return { item, box: item?.getBoundingClientRect(), x, y };
  };

  /** Whether an item has moved, disappeared or was drawn again since the pointer was last inside. */
  const hasChanged = ({ key, inside }: Press<Key>, event: MouseEvent) => {
    const { item, box } = placeOf(key, event);
    return item !== inside.item || box?.x !== inside.box?.x || box?.y !== inside.box?.y;
  };

  /**
   * Whether the release is near the press. If the item has changed, it may also be near the last position of the
   * pointer inside the item.
   */
  const isInPlace = (event: MouseEvent, pressed: Press<Key>) => {
    const isNear = ({ x, y }: { readonly x: number; readonly y: number }) =>
      Math.hypot(event.clientX - x, event.clientY - y) <= clickTolerance;
    return pressed.isReleased || isNear(pressed) || (isNear(pressed.inside) && hasChanged(pressed, event));
  };

  const isOnPressedItem = (pressed: Press<Key>, target: EventTarget | null) => {
    const key = items.findKey(target);
    if (pressed.key === undefined) return key === undefined;
    const item = elementOf(pressed.key);
    return item !== undefined && elementOf(key) === item;
  };

  const findPressedElement = ({ key, target, path }: Press<Key>) => {
    const item = elementOf(key);
    return item && (findRedrawn(item, target, path) ?? item);
  };

  /**
   * Whether the pressed element isn't there yet. The fields and buttons of an item that was just drawn again are still
   * empty. An item that is missing may have moved to a group whose items are still being loaded.
   */
  const isBeingDrawn = ({ key, target, path }: Press<Key>) => {
    const item = elementOf(key);
    return key !== undefined && !(item && findRedrawn(item, target, path));
  };

  const whenDrawn = (key: Key | undefined) => {
    const busyContext = Context.getContext(elementOf(key) ?? root).getBusyContext();
    return busyContext.whenReady(drawingTimeout).catch(() => {});
  };

  const focusPressedElement = (pressed: Press<Key>) =>
    findPressedElement(pressed)?.closest<HTMLElement>(focusable)?.focus({ preventScroll: true });

  const click = async (pressed: Press<Key>, event: MouseEvent) => {
    const { key, needsFocus } = pressed;
    isReplaced = true;
    if (isBeingDrawn(pressed)) await whenDrawn(key);
    // The control or the whole collection may have been hidden since the press. Items only leave the visible part.
    const isShown = () => ((items.areControls ? elementOf(key) : root)?.getClientRects().length ?? 0) > 0;
    const dispatch = (type: 'click' | 'dblclick') => {
      const element = findPressedElement(pressed);
      if (isShown() && !element?.closest(':disabled')) element?.dispatchEvent(copyAs(type, event));
    };
    if (key !== undefined && !elementOf(key)) {
      if (isShown()) items.clickUndrawn?.(key, copyAs('click', event));
      return;
    }
    if (needsFocus) {
      focusPressedElement(pressed);
      // The field that has lost the focus may have changed the data, so that the item is drawn again.
      if (isBeingDrawn(pressed)) await whenDrawn(key);
      focusPressedElement(pressed);
    }
    dispatch('click');
    if (event.detail === 2 && !items.areControls && isSameItem()) dispatch('dblclick');
  };

  /** Whether the last two presses were on the same item. If not, the user didn't mean to double-click it. */
  const isSameItem = () => elementOf(previousKey) === elementOf(lastKey);

  const endPress = () => {
    press = undefined;
    listening?.abort();
    listening = undefined;
  };

  /**
   * If data has just moved something else under the pointer, returns the element that the user has seen there. Returns
   * the root if it was removed or hidden, for example in a closed group.
   */
  const findSeenElement = (event: MouseEvent, target: Element): Element | undefined => {
    const seen = seenItems.at(event);
    if (!seen) return undefined;
    const current = elementOf(items.findKey(target));
    const item = elementOf(seen.key);
    // Other parts of the collection, such as its headers, are never replaced.
    if (!current && !target.contains(item ?? seen.element)) return undefined;
    if (!item?.checkVisibility()) return root;
    const element = item.contains(seen.element) ? seen.element : item;
    const { left, top } = element.getBoundingClientRect();
    const [x, y] = [left - seen.box.left, top - seen.box.top];
    // If the item hasn't moved, the target is right. Browsers also send a touch beside a control to the control.
    if (item === current && x === 0 && y === 0) return undefined;
    const part = findPart(element, event.clientX + x, event.clientY + y);
    return item === current && controlOf(part) === controlOf(target) ? undefined : part;
  };

  const handlePress = (event: PointerEvent) => {
    const { target, button, clientX: x, clientY: y } = event;
    clearTimeout(timer);
    endPress();
    isReplaced = false;
    const mayOpenMenu = button === 2 && !items.areControls;
    const isRedirected = redirectedPresses.has(event);
    if ((button !== 0 && !mayOpenMenu) || !(event.isTrusted || isRedirected) || !(target instanceof Element)) return;
    const seenElement = isRedirected ? undefined : findSeenElement(event, target);
    if (seenElement) {
      redirect(event, seenElement);
      return;
    }
    // Browsers don't report clicks on disabled controls.
    if (target.closest(':disabled')) return;
    const key = items.findKey(target);
    if (items.areControls) {
      if (key === undefined) return;
    } else if (button === 0) {
      previousKey = lastKey;
      lastKey = key;
    }
    const inside = placeOf(key, event);
    const path = inside.item?.contains(target) ? pathTo(inside.item, target) : [];
    const isInItem = items.areControls === true && isInFollowedItems(target);
    press = { key, target, path, x, y, inside, isInItem, isRedirected, needsFocus: isRedirected };
    listening = new AbortController();
    followPress(listening.signal);
  };

  const handleMove = (event: PointerEvent) => {
    if (press?.key === undefined) return;
    // The target of a touch is always the pressed element.
    const target = document.elementFromPoint(event.clientX, event.clientY);
    if (isOnPressedItem(press, target)) press.inside = placeOf(press.key, event);
  };

  /** Swipes end without a click. */
  const handleLift = (event: PointerEvent) => {
    if (!press) return;
    if (isInPlace(event, press)) press.isReleased = true;
    else endPress();
  };

  /** Whether the collection that contains the control finds it again. */
  const isLeftToCollection = (pressed: Press<Key>) => pressed.isInItem && elementOf(pressed.key) === undefined;

  /** Whether something else handles the click: the browser, or the collection that contains the control. */
  const isLeftToOthers = (pressed: Press<Key>, event: MouseEvent) =>
    items.areControls === true && (!hasChanged(pressed, event) || isLeftToCollection(pressed));

  const isLeftToBrowser = (pressed: Press<Key>, { target }: MouseEvent) =>
    isOnPressedItem(pressed, target) &&
    (!pressed.isRedirected || controlOf(findPressedElement(pressed)) === controlOf(target));

  /** Touch screens report this after the release, and then focus what is under the finger. */
  const handleMouseDown = (event: MouseEvent) => {
    if (!press || redirectedPresses.has(event) || !isInPlace(event, press) || isLeftToBrowser(press, event)) return;
    if (isLeftToOthers(press, event)) return;
    press.needsFocus = true;
    const pressed = findPressedElement(press) ?? press.target;
    redirect(event, pressed);
    // Otherwise, the browser would focus another item. But it wouldn't start a drag either.
    if (!pressed.closest('[draggable=true]')) event.preventDefault();
  };

  const handleRelease = (event: MouseEvent) => {
    const pressed = press;
    if (!pressed || event.button !== 0 || !isInPlace(event, pressed)) return;
    // The browser's click follows immediately, unless the pressed element was removed, even if it was inserted again.
    timer = setTimeout(() => {
      if (press !== pressed) return;
      endPress();
      if (!isLeftToCollection(pressed)) void click(pressed, event);
    });
  };

  const handleClick = (event: MouseEvent) => {
    const pressed = press;
    endPress();
    const { target } = event;
    if (!pressed || !event.isTrusted || event.detail === 0 || !isInPlace(event, pressed)) return;
    if (!(target instanceof Element)) return;
    // The element of a group also contains its rows. If one of them is under the pointer now, the target is the group.
    const isAroundPressed = target !== pressed.target && target.contains(pressed.target);
    if (isLeftToBrowser(pressed, event) && (pressed.key === undefined || !isAroundPressed)) return;
    if (isLeftToOthers(pressed, event)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    // The browser has already toggled the checkbox, and restores it only after this event. Listeners would read the
    // wrong state.
    if (target instanceof HTMLInputElement && target.type === 'checkbox') target.checked = !target.checked;
    void click(pressed, event);
    if (target instanceof HTMLInputElement && target.type === 'radio') keepChosen(pressed.target);
  };

  /**
   * On touch screens, the target is whatever is under the finger now. Some systems open menus only after the release.
   */
  const handleMenuRequest = (event: MouseEvent) => {
    const pressed = press;
    if (!pressed || items.areControls || !event.isTrusted || !isInPlace(event, pressed)) return;
    if (event.button === 2) endPress();
    // A redirected press without an item was for one that was just removed.
    if (pressed.key === undefined ? !pressed.isRedirected : isLeftToBrowser(pressed, event)) return;
    event.stopImmediatePropagation();
    // If the item was removed, no menu may open for another one.
    const isUnhandled = findPressedElement(pressed)?.dispatchEvent(copyAs('contextmenu', event)) ?? false;
    if (!isUnhandled) event.preventDefault();
  };

  /**
   * On touch screens, browsers move a tap beside the collection to the nearest control in it. If an item was just there,
   * the user didn't mean that of another one.
   */
  const handleMovedTap = (event: MouseEvent) => {
    const { target } = event;
    if (!event.isTrusted || event.detail === 0 || wasPressedIn(root) || !(target instanceof Element)) return;
    if (!findSeenElement(event, target)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };

  const handleDoubleClick = (event: MouseEvent) => {
    if (event.isTrusted && (isReplaced || !isSameItem())) event.stopImmediatePropagation();
  };

  const followPress = (signal: AbortSignal) => {
    const options = { capture: true, signal };
    // A long press ends without a click, so the next press has to end it.
    window.addEventListener('pointerdown', endPress, options);
    window.addEventListener('pointermove', handleMove, options);
    window.addEventListener('pointerup', handleLift, options);
    window.addEventListener('mousedown', handleMouseDown, options);
    window.addEventListener('mouseup', handleRelease, options);
    window.addEventListener('click', handleClick, options);
    window.addEventListener('contextmenu', handleMenuRequest, options);
    window.addEventListener('pointercancel', endPress, options);
    // A mouse is only captured for a drag. Touches always are.
    window.addEventListener('gotpointercapture', ({ pointerType }) => pointerType === 'mouse' && endPress(), options);
    window.addEventListener('dragstart', endPress, options);
  };

  const options = { capture: true, signal };
  roots.set(root, () => seenItems.remember());
  root.addEventListener('pointerdown', handlePress, options);
  root.addEventListener('click', handleMovedTap, options);
  root.addEventListener('dblclick', handleDoubleClick, options);
  // A press in progress goes on. Otherwise, a tap on a list that closes would click what is below.
  signal.addEventListener('abort', () => {
    clearTimeout(timer);
    roots.delete(root);
  });
}

/** Whether an element is in a collection for which `clickPressedItem` was called. */
function isInFollowedItems(element: Element): boolean {
  for (let ancestor: Element | null = element; ancestor; ancestor = ancestor.parentElement) {
    if (ancestor !== document.documentElement && roots.has(ancestor)) return true;
  }
  return false;
}

/** Returns the control that a click on an element reaches, or the element itself. */
const controlOf = (target: unknown) =>
  target instanceof Element ? (target.closest('label')?.control ?? findControl(target) ?? target) : undefined;

/** Keeps a radio button checked after the browser has restored the previous choice, because of a canceled click. */
function keepChosen(pressed: Element): void {
  const radio = pressed.closest('label')?.control ?? pressed;
  if (radio instanceof HTMLInputElement && radio.checked) setTimeout(() => (radio.checked = true));
}

/** Sends a press to another element. */
function redirect(event: MouseEvent, target: Element): void {
  event.stopImmediatePropagation();
  const copy = copyAs(event.type, event);
  redirectedPresses.add(copy);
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
    if (event.type === 'mousedown') target.closest<HTMLElement>(focusable)?.focus({ preventScroll: true });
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

function copyAs(type: string, event: MouseEvent): PointerEvent {
  const { button, buttons, clientX, clientY, screenX, screenY, ctrlKey, shiftKey, altKey, metaKey } = event;
  const { pointerId = 0, pointerType = 'mouse', isPrimary = true } = event instanceof PointerEvent ? event : {};
  const place = { button, buttons, clientX, clientY, screenX, screenY };
  const modifiers = { ctrlKey, shiftKey, altKey, metaKey };
  const flags = { bubbles: true, cancelable: true, composed: true, view: window, detail: type === 'dblclick' ? 2 : 1 };
  return new PointerEvent(type, { ...flags, ...place, ...modifiers, pointerId, pointerType, isPrimary });
}
