import type { Ref, RefObject } from 'preact';
import { useImperativeHandle, useRef } from 'preact/hooks';

/** What the components of the library offer that can have the focus. */
export interface FocusHandle {
  focus(): void;
  blur(): void;
}

export interface ValueMethods {
  /** Shows the value again in place of what was typed, and takes all messages away. */
  reset(): void;
  /** Shows the messages that were held back so far. */
  showMessages(): void;
  validate(): Promise<'valid' | 'invalid'>;
}

export type FormFieldHandle = FocusHandle & ValueMethods;

/** Offers the methods of a field to its element, and returns the reference to give to the field of the library. */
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
