import { Context } from '../busy/context.ts';
import { getFocusableElementsInNode } from './keyboardFocus.ts';
import { findRedrawn, pathTo } from './pathInItem.ts';
import { isClickedBy } from './press.ts';

/** Maximum time to wait for the content of an item that was drawn again, in milliseconds. */
export const drawingTimeout = 1000;

/**
 * Waits until the controls in an item are drawn. Returns false if the user has moved on, or the item was removed in the
 * meantime.
 */
export async function whenControlsDrawn(item: Element): Promise<boolean> {
  const { activeElement } = document;
  await Context.getContext(item)
    .getBusyContext()
    .whenReady(drawingTimeout)
    .catch(() => false);
  return item.isConnected && document.activeElement === activeElement;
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
  /** How many controls the user has moved on with the Tab key. Negative if backwards. */
  tabCount: number;
  /** How many radio buttons the user has moved on with arrow keys. Negative if backwards. */
  radioCount: number;
}

const isRadio = (control: Element): control is HTMLInputElement =>
  control instanceof HTMLInputElement && control.type === 'radio';

/** Chooses another radio button of a group, like an arrow key. */
function chooseRadio(from: HTMLInputElement, item: Element, count: number): void {
  const radios = [...item.querySelectorAll('input')].filter(
    (each) => isRadio(each) && each.name === from.name && !each.disabled,
  );
  const next = radios.at((radios.indexOf(from) + count) % radios.length);
  next?.focus({ preventScroll: true });
  next?.click();
}

let pending: PendingControl | undefined;

/** Whether the focus returns to a control of an item as soon as the control is drawn. */
export function isFocusReturning(item: Element): boolean {
  return pending?.item === item && pending.focused === document.activeElement;
}

function findFocusedControl(item: Element): Omit<PendingControl, 'item' | 'focused'> | undefined {
  const { activeElement: control } = document;
  // The item may change again before the control is drawn.
  if (isFocusReturning(item)) return pending;
  return control && control !== item && item.contains(control)
    ? { control, path: pathTo(item, control), isClicked: false, tabCount: 0, radioCount: 0 }
    : undefined;
}

/**
 * Call this before an item is drawn again. If the focus is in one of its controls, the returned function moves it to the
 * control in the same position. Otherwise the next key would act on the item.
 */
export function holdFocusedControl(item: Element): (next: Element, focus: (control: HTMLElement) => void) => void {
  const found = findFocusedControl(item);
  if (!found) return () => {};
  const { control, path } = found;
  return (next, focus) => {
    const current: PendingControl = { ...found, item: next, focused: document.activeElement };
    const ended = new AbortController();
    const restore = () => {
      ended.abort();
      if (pending !== current) return;
      pending = undefined;
      const redrawn = findRedrawn(next, control, path);
      if (!(redrawn instanceof HTMLElement && document.activeElement === current.focused)) return;
      focus(redrawn);
      if (current.radioCount !== 0 && isRadio(redrawn)) chooseRadio(redrawn, next, current.radioCount);
      if (current.tabCount !== 0) {
        const controls = getFocusableElementsInNode(next);
        controls.at((controls.indexOf(redrawn) + current.tabCount) % controls.length)?.focus();
      }
      if (current.isClicked && document.activeElement instanceof HTMLElement) document.activeElement.click();
    };
    pending = current;
    if (findRedrawn(next, control, path)) {
      restore();
      return;
    }
    // Fields and buttons draw their content later. Keys that the user presses in the meantime are meant for the control.
    const holdKey = (event: KeyboardEvent) => {
      if (document.activeElement !== current.focused) return;
      if (event.key === 'Tab') current.tabCount += event.shiftKey ? -1 : 1;
      else if (isClickedBy(control, event.key)) current.isClicked = true;
      else if (isRadio(control) && event.key.startsWith('Arrow'))
        current.radioCount += event.key === 'ArrowDown' || event.key === 'ArrowRight' ? 1 : -1;
      else return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    window.addEventListener('keydown', holdKey, { capture: true, signal: ended.signal });
    Context.getContext(next).getBusyContext().whenReady(drawingTimeout).then(restore, restore);
  };
}
