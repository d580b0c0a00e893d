/*
 * Tracks focus through a flag that the focus and blur handlers switch; when disabled, it supplies
 * no handlers and the flag reads false.
 */
import { type DisablingOptions, useFlag } from './useFlag.ts';

export interface FocusProps {
  readonly onFocus?: () => void;
  readonly onBlur?: () => void;
}

export function useFocus({ isDisabled = false }: DisablingOptions = {}): {
  readonly isFocus: boolean;
  readonly focusProps: FocusProps;
} {
  const [isFocus, setFocus] = useFlag(isDisabled);
  const focusProps = isDisabled ? {} : { onFocus: () => setFocus(true), onBlur: () => setFocus(false) };
  return { isFocus, focusProps };
}
