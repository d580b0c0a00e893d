/*
 * Tracks whether the element is being touched, using a flag that touch start sets and touch end
 * clears; disabling removes both handlers.
 */
import { type DisablingOptions, useFlag } from './useFlag.ts';

export interface TouchProps {
  readonly onTouchStart?: () => void;
  readonly onTouchEnd?: () => void;
}

export function useTouch({ isDisabled = false }: DisablingOptions = {}): {
  readonly isTouch: boolean;
  readonly touchProps: TouchProps;
} {
  const [isTouch, setTouch] = useFlag(isDisabled);
  const touchProps = isDisabled ? {} : { onTouchStart: () => setTouch(true), onTouchEnd: () => setTouch(false) };
  return { isTouch, touchProps };
}
