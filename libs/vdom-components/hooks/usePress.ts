import type { DisablingOptions } from './useFlag.ts';

export interface PressOptions extends DisablingOptions {
  /** Leaves Enter to elements that make a click of it themselves. */
  readonly isSuppressDup?: boolean | undefined;
}

export interface PressProps {
  readonly onClick?: (event: MouseEvent) => void;
  readonly onKeyDown?: (event: KeyboardEvent) => void;
}

/** Handles clicks and keys that stand for them. Callers that pass any options get Enter too, unless they suppress it. */
export function usePress(
  onPress: (event: MouseEvent | KeyboardEvent) => void,
  { isDisabled = false, isSuppressDup = false }: PressOptions = { isSuppressDup: true },
): { readonly pressProps: PressProps } {
  if (isDisabled) return { pressProps: {} };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== ' ' && (event.key !== 'Enter' || isSuppressDup)) return;
    event.preventDefault();
    onPress(event);
  };
  return { pressProps: { onClick: onPress, onKeyDown } };
}
