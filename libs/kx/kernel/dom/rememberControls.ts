import { clickPressedItem, isFollowed, rememberItems } from './clickPressedItem.ts';
import { findControl } from './press.ts';

const nameOf = (control: Element) => control.ariaLabel || control.textContent?.trim();

/**
 * Call this before other content of an element appears, moves or disappears. For a moment, presses still reach the
 * control that the user has seen, for example a chip. Only looks at controls that are children of the element.
 */
export function rememberControls(parent: HTMLElement | null): void {
  if (!parent?.isConnected) return;
  const getControls = () => [...parent.children].filter((child) => findControl(child) === child);
  if (!isFollowed(parent)) {
    if (getControls().length === 0) return;
    const findKey = (target: EventTarget | null) => {
      const control = getControls().find((each) => target instanceof Node && each.contains(target));
      // A strong reference would keep removed controls in memory.
      return control && new WeakRef(control);
    };
    const findElement = (key: WeakRef<Element>) => {
      const control = key.deref();
      if (!control || control.parentElement === parent) return control;
      // Bindings draw a control again if its data was loaded again.
      const [redrawn, ...others] = getControls().filter((each) => nameOf(each) === nameOf(control));
      return others.length === 0 ? redrawn : undefined;
    };
    const getDrawn = () => getControls().map((control) => [new WeakRef(control), control] as const);
    clickPressedItem(parent, { findKey, findElement, getDrawn }, new AbortController().signal);
  }
  rememberItems(parent);
}
