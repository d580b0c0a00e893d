import { compareValues } from '../equality.ts';
import { focusRegion } from './focusRegion.ts';
import { focusReplacement } from './replacement.ts';

interface Choice {
  readonly input: HTMLInputElement;
  readonly value: unknown;
}

/**
 * Changes the choices of a set without losing the focus. If the focused choice is removed, focuses the new choice with
 * the same value, or the one that is now in its place.
 */
export function keepFocusAmong(set: HTMLElement, getChoices: () => readonly Choice[], change: () => void): void {
  const oldChoices = getChoices();
  const isSetFocused = document.activeElement === set;
  const focusedIndex = isSetFocused ? 0 : oldChoices.findIndex(({ input }) => input === document.activeElement);
  const value = oldChoices[focusedIndex]?.value;
  change();
  const { activeElement } = document;
  if (focusedIndex < 0 || (activeElement && activeElement !== document.body && activeElement !== set)) return;
  const choices = getChoices();
  const canFocus = ({ input }: Choice) => !input.disabled;
  const same = choices.find((choice) => canFocus(choice) && compareValues(choice.value, value));
  const next = choices.slice(focusedIndex).find(canFocus) ?? choices.findLast(canFocus);
  if (same) same.input.focus({ preventScroll: true });
  else if (next) focusReplacement(next.input);
  // The set has no choices.
  else if (!isSetFocused) focusRegion(set);
}
