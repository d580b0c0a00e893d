import { compareValues } from '../equality.ts';

interface Choice {
  readonly input: HTMLInputElement;
  readonly value: unknown;
}

/** Focuses the set itself while it has no choices. Otherwise, the focus would be lost. */
function focusSet(set: HTMLElement): void {
  set.tabIndex = -1;
  set.addEventListener('blur', () => set.removeAttribute('tabindex'), { once: true });
  // Bypasses the `focus` method of framework elements, which would try to focus a choice.
  HTMLElement.prototype.focus.call(set, { preventScroll: true });
}

/**
 * Changes the choices of a set without losing the focus. If the focused choice is removed, focuses the new choice with
 * the same value, or the one that is now in its place.
 */
export function keepFocusAmong(set: HTMLElement, getChoices: () => readonly Choice[], change: () => void): void {
  const before = getChoices();
  const isHeld = document.activeElement === set;
  const at = isHeld ? 0 : before.findIndex(({ input }) => input === document.activeElement);
  const value = before[at]?.value;
  change();
  const { activeElement } = document;
  if (at < 0 || (activeElement && activeElement !== document.body && activeElement !== set)) return;
  const choices = getChoices();
  const canTake = ({ input }: Choice) => !input.disabled;
  const next =
    choices.find((choice) => canTake(choice) && compareValues(choice.value, value)) ??
    choices.slice(at).find(canTake) ??
    choices.findLast(canTake);
  if (next) next.input.focus({ preventScroll: true });
  else if (!isHeld) focusSet(set);
}
