import { Context } from '../busy/context.ts';
import { isClickedBy } from './press.ts';

/** Maximum time to wait for the content of an item that was drawn again, in milliseconds. */
export const drawingTimeout = 1000;

/** Returns the position of an element in an item, as the index of each child on the way there. */
export function pathTo(item: Element, target: Element): readonly number[] {
  const { parentElement } = target;
  if (target === item || !parentElement) return [];
  return [...pathTo(item, parentElement), [...parentElement.children].indexOf(target)];
}

/**
 * Returns an element of an item or, if the item was drawn again, the element in the same position. Undefined if there is
 * none.
 */
export function findRedrawn(item: Element, target: Element, path: readonly number[]): Element | undefined {
  if (item.contains(target)) return target;
  const found = path.reduce<Element | undefined>((element, index) => element?.children[index], item);
  return found?.localName === target.localName ? found : undefined;
}

/** A control that had the focus when its item was drawn again, and that isn't drawn itself yet. */
interface PendingControl {
  readonly control: Element;
  readonly path: readonly number[];
  /** The new item. */
  readonly item: Element;
  /** Element that has the focus in the meantime. */
  readonly focused: Element | null;
  /** Whether the user has pressed a key that clicks the control. */
  isClicked: boolean;
}

let pending: PendingControl | undefined;

function findFocusedControl(item: Element): Omit<PendingControl, 'item' | 'focused'> | undefined {
  const { activeElement: control } = document;
  // The item may change again before the control is drawn.
  if (pending?.item === item && pending.focused === control) return pending;
  return control && control !== item && item.contains(control)
    ? { control, path: pathTo(item, control), isClicked: false }
    : undefined;
}

/**
 * Call this before an item is drawn again. If the focus is in one of its controls, the returned function moves it to the
 * control in the same position. Otherwise the next key would act on the item.
 */
export function holdFocusedControl(item: Element): (next: Element, focus: (control: HTMLElement) => void) => void {
  const found = findFocusedControl(item);
  if (!found) return () => {};
  const { control, path, isClicked } = found;
  return (next, focus) => {
    const current: PendingControl = { control, path, item: next, focused: document.activeElement, isClicked };
    const ended = new AbortController();
    const restore = () => {
      ended.abort();
      if (pending !== current) return;
      pending = undefined;
      const redrawn = findRedrawn(next, control, path);
      if (!(redrawn instanceof HTMLElement && document.activeElement === current.focused)) return;
      focus(redrawn);
      if (current.isClicked) redrawn.click();
    };
    pending = current;
    if (findRedrawn(next, control, path)) {
      restore();
      return;
    }
    // Fields and buttons draw their content later. Keys that the user presses in the meantime are meant for the control.
    const holdKey = (event: KeyboardEvent) => {
      if (document.activeElement !== current.focused || !isClickedBy(control, event.key)) return;
      current.isClicked = true;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    window.addEventListener('keydown', holdKey, { capture: true, signal: ended.signal });
    Context.getContext(next).getBusyContext().whenReady(drawingTimeout).then(restore, restore);
  };
}
