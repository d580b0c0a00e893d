import { compareValues } from '../equality.ts';

interface Choice {
  readonly input: HTMLInputElement;
  readonly value: unknown;
}

/**
 * Changes the choices of a set. When the one with the focus goes, the focus passes to the new choice with the same value, or
 * else to the one that is now in its place.
 */
export function keepFocusAmong(getChoices: () => readonly Choice[], change: () => void): void {
  const before = getChoices();
  const at = before.findIndex(({ input }) => input === document.activeElement);
  const value = before[at]?.value;
  change();
  const { activeElement } = document;
  if (at < 0 || (activeElement && activeElement !== document.body)) return;
  const choices = getChoices();
  const canTake = ({ input }: Choice) => !input.disabled;
  const next =
    choices.find((choice) => canTake(choice) && compareValues(choice.value, value)) ??
    choices.slice(at).find(canTake) ??
    choices.findLast(canTake);
  next?.input.focus({ preventScroll: true });
}
