import { useState } from 'preact/hooks';
import { useUncontrolledState } from 'vdom-components/hooks';
import type { Cell } from './cell.ts';

/**
 * State of a component, which renders again for each new value. `onChange` is called when the value differs from the
 * last one.
 */
export function useCell<Value>(initial: Value, onChange?: (value: Value) => void): Cell<Value> {
  const [, store] = useUncontrolledState(initial, onChange);
  const [cell] = useState(() => {
    let current = initial;
    return {
      get value() {
        return current;
      },
      set value(next) {
        current = next;
        store(next);
      },
    };
  });
  return cell;
}
