/*
 * Reports when focus enters or leaves an element's subtree, through callbacks and a flag for
 * rendering. A ref decides whether an event is a real change, and the flag follows it.
 */
import { useEffect, useRef } from 'preact/hooks';
import { type DisablingOptions, useFlag } from './useFlag.ts';

export interface FocusWithinOptions extends DisablingOptions {
  readonly onFocusWithin?: ((event: FocusEvent) => void) | undefined;
  readonly onBlurWithin?: ((event: FocusEvent) => void) | undefined;
}

export interface FocusWithinProps {
  readonly onfocusin?: (event: FocusEvent) => void;
  readonly onfocusout?: (event: FocusEvent) => void;
}

/** Whether the focus is anywhere inside the element that gets the props. Focus changes inside it aren't reported. */
export function useFocusWithin({ isDisabled = false, onFocusWithin, onBlurWithin }: FocusWithinOptions = {}): {
  readonly isFocused: boolean;
  readonly focusProps: FocusWithinProps;
} {
  const [isFocused, setFocused] = useFlag(isDisabled);
  // The focus can come and go before the next rendering.
  const holdsFocus = useRef(false);
  // No handler sees the focus leave while disabled. A ref that stayed true would make the next
  // `onfocusin` after enabling return early.
  useEffect(() => {
    if (isDisabled) holdsFocus.current = false;
  }, [isDisabled]);
  if (isDisabled) return { isFocused, focusProps: {} };
  const focusProps = {
    onfocusin: (event: FocusEvent) => {
      if (holdsFocus.current) return;
      holdsFocus.current = true;
      onFocusWithin?.(event);
      setFocused(true);
    },
    onfocusout: (event: FocusEvent) => {
      const { currentTarget, relatedTarget } = event;
      // `relatedTarget` is the element that receives the focus. Moving from one inner field to
      // another stays inside, and the following `onfocusin` is skipped because the ref is still
      // true. If it's null, the focus counts as gone.
      const staysInside =
        currentTarget instanceof Node && relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
      if (!holdsFocus.current || staysInside) return;
      holdsFocus.current = false;
      onBlurWithin?.(event);
      setFocused(false);
    },
  };
  return { isFocused, focusProps };
}
