import { Context } from '../busy/context.ts';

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

/**
 * Call this before an item is drawn again. If the focus is in one of its controls, the returned function moves it to the
 * control in the same position. Otherwise the next key would act on the item.
 */
export function holdFocusedControl(item: Element): (next: Element, focus: (control: HTMLElement) => void) => void {
  const { activeElement: control } = document;
  if (!control || control === item || !item.contains(control)) return () => {};
  const path = pathTo(item, control);
  return (next, focus) => {
    const { activeElement } = document;
    const restore = () => {
      const found = findRedrawn(next, control, path);
      if (found instanceof HTMLElement && document.activeElement === activeElement) focus(found);
      return found !== undefined;
    };
    // Fields and buttons draw their content later.
    if (!restore()) Context.getContext(next).getBusyContext().whenReady(drawingTimeout).then(restore, restore);
  };
}
