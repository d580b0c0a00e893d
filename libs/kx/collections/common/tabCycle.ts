import { getFocusableElementsInNode } from '../../kernel/dom/keyboardFocus.ts';

/**
 * Keeps the Tab key within an item: moves the focus from its last control to the first one, or back. Returns whether it
 * did.
 */
function cycle(event: Event, item: Element, isBackwards: boolean): boolean {
  const controls = getFocusableElementsInNode(item).filter((control) => control !== item);
  const [edge, target] = isBackwards ? [controls[0], controls.at(-1)] : [controls.at(-1), controls[0]];
  if (!target || (edge !== document.activeElement && item.contains(document.activeElement))) return false;
  event.preventDefault();
  target.focus();
  return true;
}

export function handleActionableTab(event: Event, item: Element): boolean {
  return cycle(event, item, false);
}

export function handleActionablePrevTab(event: Event, item: Element): boolean {
  return cycle(event, item, true);
}
