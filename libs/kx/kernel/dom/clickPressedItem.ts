import { Context } from '../busy/context.ts';
import { controlOf, findItem, ItemPress, type Items } from './itemPress.ts';
import { findControl, wasPressedIn } from './press.ts';
import { copyAs, focusPressed, isRedirected, redirect } from './redirectedPress.ts';
import { drawingTimeout } from './redrawnControl.ts';
import { findPart, SeenItems } from './seenItems.ts';

/** Elements for which `clickPressedItem` was called. */
const roots = new WeakMap<Element, Pick<SeenItems<unknown>, 'measure' | 'remember'>>();

/** Whether `clickPressedItem` was called for this element. */
export const isFollowed = (root: Element): boolean => roots.has(root);

/**
 * Call this before data moves items of a collection for which `clickPressedItem` was called. Users press where they have
 * seen an item, so for a moment, presses still reach the one that was there.
 */
export function rememberItems(root: Element): void {
  roots.get(root)?.remember();
}

export interface MeasuredItems {
  /** Call this when the items have come to rest. */
  measure(): void;
  /** Like `rememberItems`, but must be called after the items have moved. */
  remember(): void;
}

/**
 * For collections that only notice afterwards that the application has moved their items: measures where the items are
 * before that can happen.
 */
export function measureItems(root: Element, signal: AbortSignal): MeasuredItems {
  const measure = () => roots.get(root)?.measure();
  for (const type of ['pointermove', 'scroll'])
    root.addEventListener(type, measure, { capture: true, passive: true, signal });
  requestAnimationFrame(measure);
  const remember = () => {
    roots.get(root)?.remember(true);
    requestAnimationFrame(measure);
  };
  return { measure, remember };
}

/**
 * Makes sure that clicks, double clicks and requests for a context menu reach the item that the user has pressed. If
 * items move or are drawn again before the release, browsers report a click on another item, on the element that
 * contains both, or none at all.
 */
export function clickPressedItem<Key>(root: HTMLElement, items: Items<Key>, signal: AbortSignal): void {
  const seenItems = new SeenItems<Key>(() => items.getDrawn?.() ?? []);
  const presses = new ItemPresses(root, items, seenItems);
  roots.set(root, seenItems);
  presses.listen(signal);
  signal.addEventListener('abort', () => roots.delete(root));
}

interface SeenPress<Key> {
  readonly key: Key;
  readonly element: Element;
}

/**
 * Follows each press in a collection. The events of a click arrive in this order:
 *
 * 1. `pointerdown`: sends the press to the item that the user has seen there, and remembers it.
 * 2. `pointermove`, `pointerup`: end the press if the user drags or swipes.
 * 3. `mousedown` (on touch screens, only after the release): moves the focus to the pressed item.
 * 4. `mouseup`, `click`: if the browser would click something else, or nothing, clicks the pressed item instead.
 */
class ItemPresses<Key> {
  #press: ItemPress<Key> | undefined;
  /** Defined during a press. Lists that were removed from the page must not keep listening to the window. */
  #listening: AbortController | undefined;
  /** Keys of the last two presses. Stay undefined for controls, which would otherwise remain in memory. */
  #previousKey: Key | undefined;
  #lastKey: Key | undefined;
  /** Item for which a redirected press is, while the press is being sent to its element. */
  #seenKey: Key | undefined;
  /** Clicks the pressed item if the browser reports no click. */
  #releaseTimer: ReturnType<typeof setTimeout> | undefined;
  /** Whether the last click was replaced. The browser's double click then has the wrong target, too. */
  #isReplaced = false;

  constructor(
    private readonly root: HTMLElement,
    private readonly items: Items<Key>,
    private readonly seenItems: SeenItems<Key>,
  ) {}

  listen(signal: AbortSignal): void {
    const { root } = this;
    const options = { capture: true, signal };
    root.addEventListener('pointerdown', (event) => this.#handlePress(event), options);
    root.addEventListener('click', (event) => this.#ignoreMovedTap(event), options);
    root.addEventListener('dblclick', (event) => this.#checkDoubleClick(event), options);
    // A press in progress goes on. Otherwise, a tap on a list that closes would click what is below.
    signal.addEventListener('abort', () => clearTimeout(this.#releaseTimer));
  }

  #listenDuringPress(): void {
    this.#listening = new AbortController();
    const options = { capture: true, signal: this.#listening.signal };
    const end = () => this.#end();
    // A long press ends without a click, so the next press has to end it.
    window.addEventListener('pointerdown', end, options);
    window.addEventListener('pointermove', (event) => this.#press?.follow(event), options);
    window.addEventListener('pointerup', (event) => this.#handleLift(event), options);
    window.addEventListener('mousedown', (event) => this.#moveFocus(event), options);
    window.addEventListener('mouseup', (event) => this.#handleRelease(event), options);
    window.addEventListener('click', (event) => this.#handleClick(event), options);
    window.addEventListener('contextmenu', (event) => this.#requestMenu(event), options);
    window.addEventListener('pointercancel', end, options);
    // A mouse is only captured for a drag. Touches always are.
    window.addEventListener('gotpointercapture', ({ pointerType }) => pointerType === 'mouse' && end(), options);
    window.addEventListener('dragstart', end, options);
  }

  #end(): void {
    this.#press = undefined;
    this.#listening?.abort();
    this.#listening = undefined;
  }

  #handlePress(event: PointerEvent): void {
    const { items } = this;
    const { target, button } = event;
    clearTimeout(this.#releaseTimer);
    this.#end();
    this.#isReplaced = false;
    const mayOpenMenu = button === 2 && !items.areControls;
    const wasRedirected = isRedirected(event);
    if ((button !== 0 && !mayOpenMenu) || !(event.isTrusted || wasRedirected) || !(target instanceof Element)) return;
    const seen = wasRedirected ? undefined : this.#findSeen(event, target);
    if (seen) {
      this.#seenKey = seen.key;
      // Calls this method again.
      redirect(event, seen.element);
      this.#seenKey = undefined;
      return;
    }
    // Browsers don't report clicks on disabled controls.
    if (target.closest(':disabled')) return;
    const key = this.#seenKey ?? items.findKey(target);
    if (items.areControls && key === undefined) return;
    if (!items.areControls && button === 0) {
      this.#previousKey = this.#lastKey;
      this.#lastKey = key;
    }
    const isInItem = items.areControls === true && isInCollection(target);
    this.#press = new ItemPress(items, event, { key, target, isRedirected: wasRedirected, isInItem });
    this.#listenDuringPress();
  }

  /**
   * If data has just moved something else under the pointer, returns the item that the user has seen there, and its
   * pressed element. That's the root if the item has no visible element anymore.
   */
  #findSeen(event: MouseEvent, target: Element): SeenPress<Key> | undefined {
    const { items, root } = this;
    const seen = this.seenItems.at(event);
    if (!seen) return undefined;
    const { key } = seen;
    const current = findItem(items, items.findKey(target));
    const item = findItem(items, key);
    // Other parts of the collection, such as its headers, are never replaced.
    if (!current && !target.contains(item ?? seen.element)) return undefined;
    if (!item?.checkVisibility()) return { key, element: root };
    const element = item.contains(seen.element) ? seen.element : item;
    const { left, top } = element.getBoundingClientRect();
    const [x, y] = [left - seen.box.left, top - seen.box.top];
    // If the item hasn't moved, the target is right. Browsers also send a touch beside a control to the control.
    if (item === current && x === 0 && y === 0) return undefined;
    const part = findPart(element, event.clientX + x, event.clientY + y);
    return item === current && controlOf(part) === controlOf(target) ? undefined : { key, element: part };
  }

  /** Swipes end without a click. */
  #handleLift(event: PointerEvent): void {
    const press = this.#press;
    if (!press) return;
    if (press.isNear(event)) press.isReleased = true;
    else this.#end();
  }

  /** Touch screens report `mousedown` after the release, and then focus what is under the finger. */
  #moveFocus(event: MouseEvent): void {
    const press = this.#press;
    if (!press || isRedirected(event) || !press.isNear(event)) return;
    if (press.isTargetOf(event) || this.#isLeftToOthers(press, event)) return;
    const pressed = press.element ?? press.target;
    redirect(event, pressed);
    press.needsFocus = !event.defaultPrevented;
    // Otherwise, the browser would focus another item. But it wouldn't start a drag either.
    if (!pressed.closest('[draggable=true]')) event.preventDefault();
  }

  /** Whether something else handles the click of a control: the browser, or the collection that contains the control. */
  #isLeftToOthers(press: ItemPress<Key>, event: MouseEvent): boolean {
    return this.items.areControls === true && (!press.hasChanged(event) || this.#isLeftToCollection(press));
  }

  /** Whether the collection that contains a removed control finds it again. */
  #isLeftToCollection({ isInItem, item }: ItemPress<Key>): boolean {
    return isInItem && item === undefined;
  }

  #handleRelease(event: MouseEvent): void {
    const press = this.#press;
    if (!press || event.button !== 0 || !press.isNear(event)) return;
    // The browser's click follows immediately, unless the pressed element was removed, even if it was inserted again.
    this.#releaseTimer = setTimeout(() => {
      if (this.#press !== press) return;
      this.#end();
      if (!this.#isLeftToCollection(press)) void this.#click(press, event);
    });
  }

  #handleClick(event: MouseEvent): void {
    const press = this.#press;
    this.#end();
    const { target } = event;
    if (!press || !event.isTrusted || event.detail === 0 || !press.isNear(event)) return;
    if (!(target instanceof Element)) return;
    // The element of a group also contains its rows. If one of them is under the pointer now, the target is the group.
    const isAroundPressed = target !== press.target && target.contains(press.target);
    if (press.isTargetOf(event) && (press.key === undefined || !isAroundPressed)) return;
    if (this.#isLeftToOthers(press, event)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    // The browser has already toggled the checkbox, and restores it only after this event. Listeners would read the
    // wrong state.
    if (target instanceof HTMLInputElement && target.type === 'checkbox') target.checked = !target.checked;
    void this.#click(press, event);
    if (target instanceof HTMLInputElement && target.type === 'radio') keepChosen(press.target);
  }

  /** Clicks the pressed item in place of the browser. */
  async #click(press: ItemPress<Key>, event: MouseEvent): Promise<void> {
    const { items } = this;
    this.#isReplaced = true;
    if (this.#wasForHiddenControl(press, event)) return;
    if (press.isBeingDrawn) await this.#whenDrawn(press);
    if (press.key !== undefined && !press.item) {
      if (this.#isShown(press)) items.clickUndrawn?.(press.key, copyAs('click', event));
      return;
    }
    if (press.needsFocus) {
      focusPressed(press.element);
      // The field that has lost the focus may have changed the data, so that the item is drawn again.
      if (press.isBeingDrawn) await this.#whenDrawn(press);
      focusPressed(press.element);
    }
    this.#dispatch('click', press, event);
    if (event.detail === 2 && !items.areControls && this.#isSameItem) this.#dispatch('dblclick', press, event);
  }

  async #whenDrawn({ item }: ItemPress<Key>): Promise<void> {
    const busyContext = Context.getContext(item ?? this.root).getBusyContext();
    await busyContext.whenReady(drawingTimeout).catch(() => {});
  }

  /**
   * False if the control or the whole collection was hidden since the press. Items only leave the visible part of their
   * collection.
   */
  #isShown({ item }: ItemPress<Key>): boolean {
    const shown = this.items.areControls ? item : this.root;
    return shown !== undefined && shown.getClientRects().length > 0;
  }

  /**
   * Whether the press was probably for a control of an item that is no longer visible: items look alike, and there's a
   * control under the pointer now. A click on the item itself could do something else.
   */
  #wasForHiddenControl(press: ItemPress<Key>, { target }: MouseEvent): boolean {
    if (press.key === undefined || press.target !== this.root) return false;
    const control = target instanceof Element ? findControl(target) : undefined;
    return control !== undefined && control !== this.root && this.root.contains(control);
  }

  #dispatch(type: 'click' | 'dblclick', press: ItemPress<Key>, event: MouseEvent): void {
    const { element } = press;
    if (this.#isShown(press) && !element?.closest(':disabled')) element?.dispatchEvent(copyAs(type, event));
  }

  /** On touch screens, the target is whatever is under the finger now. Some systems open menus only after the release. */
  #requestMenu(event: MouseEvent): void {
    const press = this.#press;
    if (!press || this.items.areControls || !event.isTrusted || !press.isNear(event)) return;
    if (event.button === 2) this.#end();
    if (press.key === undefined || press.isTargetOf(event)) return;
    event.stopImmediatePropagation();
    // If the item was removed, no menu may open for another one.
    const isUnhandled = press.element?.dispatchEvent(copyAs('contextmenu', event)) ?? false;
    if (!isUnhandled) event.preventDefault();
  }

  /**
   * On touch screens, browsers move a tap beside the collection to the nearest control in it. If an item was just there,
   * the user didn't mean that of another one.
   */
  #ignoreMovedTap(event: MouseEvent): void {
    const { target } = event;
    if (!event.isTrusted || event.detail === 0 || wasPressedIn(this.root) || !(target instanceof Element)) return;
    if (!this.#findSeen(event, target)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  #checkDoubleClick(event: MouseEvent): void {
    if (event.isTrusted && (this.#isReplaced || !this.#isSameItem)) event.stopImmediatePropagation();
  }

  /** Whether the last two presses were on the same item. If not, the user didn't mean to double-click it. */
  get #isSameItem(): boolean {
    return findItem(this.items, this.#previousKey) === findItem(this.items, this.#lastKey);
  }
}

/** Whether an element is in a collection for which `clickPressedItem` was called. */
function isInCollection(element: Element): boolean {
  for (let ancestor: Element | null = element; ancestor; ancestor = ancestor.parentElement) {
    if (ancestor !== document.documentElement && roots.has(ancestor)) return true;
  }
  return false;
}

/** Keeps a radio button checked after the browser has restored the previous choice, because of a canceled click. */
function keepChosen(pressed: Element): void {
  const radio = pressed.closest('label')?.control ?? pressed;
  if (radio instanceof HTMLInputElement && radio.checked) setTimeout(() => (radio.checked = true));
}
