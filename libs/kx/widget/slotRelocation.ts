import { allowSlotRelocation } from '../elements/slots.ts';

/** Runs code of a component, which may move the nodes that the page put into its element. */
export function relocatingSlots<T>(run: () => T): T {
  allowSlotRelocation(true);
  try {
    return run();
  } finally {
    allowSlotRelocation(false);
  }
}
