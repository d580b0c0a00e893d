import type { Ref, RefObject } from 'preact';
import { useImperativeHandle, useRef } from 'preact/hooks';

/** Methods of the focusable components in `vdom-components`. */
export interface FocusHandle {
  focus(): void;
  blur(): void;
}

export interface ValueMethods {
  /** Shows the stored value instead of the typed text, and clears all messages. */
  reset(): void;
  /** Shows the messages that were hidden so far. */
  showMessages(): void;
  validate(): Promise<'valid' | 'invalid'>;
}

export type FormFieldHandle = FocusHandle & ValueMethods;

/** Provides the field's element with its methods. Returns the ref to pass to the field of `vdom-components`. */
export function useFormFieldHandle(
  ref: Ref<FormFieldHandle> | undefined,
  { reset, showMessages, validate }: ValueMethods,
): RefObject<FocusHandle | null> {
  const field = useRef<FocusHandle>(null);
  useImperativeHandle(
    ref,
    () => ({
      reset,
      showMessages,
      validate,
      focus: () => field.current?.focus(),
      blur: () => field.current?.blur(),
    }),
    [reset, showMessages, validate],
  );
  return field;
}
