import { Context } from '../../kernel/busy/context.ts';
import { findUsedControl } from '../../kernel/dom/isFormFieldTarget.ts';
import { findLogicalPlace, getLogicalChildPopup } from '../../kernel/dom/logicalTree.ts';
import { whenReleased } from '../../kernel/dom/press.ts';
import { drawingTimeout } from '../../kernel/dom/redrawnControl.ts';
import { reactionTime } from '../../kernel/dom/replacement.ts';
import { ScrollerView } from './scrollerView.ts';

/** Whether the middle of a field is within the visible part of its list. A popup may cover it. */
function isVisible(field: Element, list: Element): boolean {
  const { left, top, width, height } = field.getBoundingClientRect();
  return document.elementsFromPoint(left + width / 2, top + height / 2).some((element) => list.contains(element));
}

/**
 * Returns the scrollers around an element, innermost first. Includes those that can't scroll until more rows are added.
 */
function findScrollersOf(element: Element): readonly ScrollerView[] {
  const { parentElement: parent } = element;
  if (!parent || parent === document.body) return [new ScrollerView(document.documentElement)];
  const others = findScrollersOf(parent);
  return /auto|scroll/.test(getComputedStyle(parent).overflowY) ? [new ScrollerView(parent), ...others] : others;
}

/**
 * Returns the control that the user is using in a list, or from which a popup was opened that has no focus yet. Also
 * returns a focused button of a field, which the user may press again.
 */
function findHeldControl(list: Element): Node | undefined {
  const { activeElement } = document;
  if (activeElement?.matches('.kx-text-field-container button') && list.contains(activeElement)) return activeElement;
  const popup = getLogicalChildPopup(list);
  return findUsedControl(list) ?? (popup ? findLogicalPlace(list, popup) : undefined);
}

/** Returns the field with its buttons. */
const wholeFieldOf = (control: Element): Element => control.closest('.kx-text-field-container') ?? control;

/**
 * Ignores presses in the former place of a field until the user can have noticed that the field has moved. Otherwise
 * the user would continue typing in another row.
 */
function guardFormerPlace({ left, right, top, bottom }: DOMRect, control: Element, list: Element): void {
  const field = wholeFieldOf(control);
  const { left: newLeft, top: newTop } = field.getBoundingClientRect();
  if (Math.hypot(newLeft - left, newTop - top) < 1) return;
  const ignore = (event: Event) => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const handlePress = (event: PointerEvent) => {
    const { clientX: x, clientY: y, target } = event;
    const isInside = x >= left && x < right && y >= top && y < bottom;
    if (!isInside || control !== findHeldControl(list) || (target instanceof Node && field.contains(target))) return;
    ignore(event);
    const released = new AbortController();
    for (const type of ['mousedown', 'click', 'dblclick'])
      window.addEventListener(type, ignore, { capture: true, signal: released.signal });
    whenReleased(() => released.abort());
  };
  window.addEventListener('pointerdown', handlePress, { capture: true, signal: AbortSignal.timeout(reactionTime) });
}

/**
 * Call this before rows are added, moved or removed. If the user is using a field in one of them, the returned function
 * scrolls the field back to where it was, so that the field and its popup stay visible.
 */
export function holdTypedField(list: Element): () => void {
  const field = findHeldControl(list);
  if (!(field instanceof Element && isVisible(field, list))) return () => {};
  // Relative to the scroller, because the page may move the whole list in the meantime.
  const topWithin = (view: ScrollerView) => field.getBoundingClientRect().top - view.top;
  const places = findScrollersOf(field).map((view) => ({ view, top: topWithin(view) }));
  const box = wholeFieldOf(field).getBoundingClientRect();
  return () => {
    if (field !== findHeldControl(list)) return;
    const place = places.find(({ view: { scroller } }) => scroller.scrollHeight > scroller.clientHeight);
    place?.view.scrollBy(topWithin(place.view) - place.top);
    if (!isVisible(field, list)) field.scrollIntoView({ block: 'nearest', behavior: 'instant' });
    // At the start and the end of the rows, the list can't scroll far enough.
    guardFormerPlace(box, field, list);
  };
}

/**
 * Remembers where the user's field is in a list whose items the application moves itself. Call the returned function
 * after each change.
 */
export function followTypedField(list: Element, signal: AbortSignal): () => void {
  let last: { readonly control: Element; readonly x: number; readonly y: number } | undefined;
  const remember = () => {
    const control = findHeldControl(list);
    // The list may focus the control again after moving it.
    if (control && control === last?.control) return;
    const { left, top } = list.getBoundingClientRect();
    const box = control instanceof Element ? wholeFieldOf(control).getBoundingClientRect() : undefined;
    last = control instanceof Element && box ? { control, x: box.left - left, y: box.top - top } : undefined;
  };
  list.addEventListener('focusin', remember, { signal });
  return () => {
    if (last && last.control === findHeldControl(list)) {
      const { left, top } = list.getBoundingClientRect();
      const { width, height } = wholeFieldOf(last.control).getBoundingClientRect();
      guardFormerPlace(new DOMRect(left + last.x, top + last.y, width, height), last.control, list);
    }
    last = undefined;
    remember();
  };
}

/**
 * Keeps the field that the user is in in place, with its popup, until the new rows are complete. Custom elements draw
 * their content after the row is inserted. `showTypedField` is the function that `holdTypedField` has returned.
 */
export function followGrowth(list: Element, showTypedField: () => void): void {
  if (!findHeldControl(list)) return;
  const observer = new ResizeObserver(showTypedField);
  const end = () => observer.disconnect();
  observer.observe(list);
  Context.getContext(list).getBusyContext().whenReady(drawingTimeout).then(end, end);
}
