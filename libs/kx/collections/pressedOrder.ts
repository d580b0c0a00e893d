import { KeySetImpl } from '../providers/keys/keySet.ts';

/** Returns the keys of all rows that the user can select, in the order in which they are displayed. */
type GetOrder = () => readonly unknown[];

/**
 * Returns a function that returns the order of the rows to which an event refers. If the user clicks with the Shift key,
 * that's the order at the press: rows that move before the release don't change the range that the user has seen.
 */
export function followOrder(root: HTMLElement, getOrder: GetOrder, signal: AbortSignal): (event?: Event) => unknown[] {
  let pressed: readonly unknown[] | undefined;
  const handlePress = ({ shiftKey }: PointerEvent) => {
    pressed = shiftKey ? getOrder() : undefined;
  };
  root.addEventListener('pointerdown', handlePress, { capture: true, signal });
  return (event) => {
    const order = getOrder();
    if (!pressed || !(event instanceof MouseEvent)) return [...order];
    const remaining = new KeySetImpl(order);
    return pressed.filter((key) => remaining.has(key));
  };
}
