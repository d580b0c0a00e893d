import type { DisablingOptions } from './useFlag.ts';

export interface PressOptions extends DisablingOptions {
  /** Whether to ignore Enter, for elements that turn it into a click themselves. */
  readonly isSuppressDup?: boolean | undefined;
}

export interface PressProps {
  readonly onClick?: (event: MouseEvent) => void;
  readonly onKeyDown?: (event: KeyboardEvent) => void;
}

/** Handles clicks, and the Space key. Enter is handled only if options are passed, and `isSuppressDup` isn't set. */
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
