/*
 * Combines press, hover, active and focus handling into one set of props for an element. The same
 * `options` reach all four hooks, so `isDisabled` turns off every handler and state together.
 * Hover and active props both contain `onMouseEnter`, so the merge must keep both handlers.
 */
import { mergeProps } from '../utils/mergeProps.ts';
import { type ActiveProps, useActive } from './useActive.ts';
import { type FocusProps, useFocus } from './useFocus.ts';
import { type HoverProps, useHover } from './useHover.ts';
import { type PressOptions, type PressProps, usePress } from './usePress.ts';

export interface Actionable {
  readonly actionableProps: PressProps & HoverProps & ActiveProps & FocusProps;
  readonly isActive: boolean;
  readonly isHover: boolean;
  readonly isFocus: boolean;
}

/** Returns all handlers for an element that can be pressed, and its states. */
export function useActionable(
  onAction: (event: MouseEvent | KeyboardEvent) => void,
  options?: PressOptions,
): Actionable {
  // Without `options`, the default in `usePress` applies and Enter is ignored; passing `{}` makes
  // Enter call `onAction` too.
  const { pressProps } = usePress(onAction, options);
  const { isHover, hoverProps } = useHover(options);
  const { isActive, activeProps } = useActive(options);
  const { isFocus, focusProps } = useFocus(options);
  return { actionableProps: mergeProps(pressProps, hoverProps, activeProps, focusProps), isActive, isHover, isFocus };
}
