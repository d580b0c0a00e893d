import { allowSlotRelocation } from '../elements/slots.ts';

/** Runs code of a component that may move slot nodes inside its element. */
export function relocatingSlots<T>(run: () => T): T {
  allowSlotRelocation(true);
  try {
    return run();
  } finally {
    allowSlotRelocation(false);
  }
}
