/*
 * Tracks focus for a field that has one element for editing and another for reading. Callers
 * attach the two returned refs, and `isReadonly` decides which one receives the focus, both after
 * a mode change and through the imperative handle.
 */
import type { Ref } from 'preact';
import { useEffect, useImperativeHandle, useRef } from 'preact/hooks';
import { type FocusWithinOptions, useFocusWithin } from '../hooks/useFocusWithin.ts';

export interface TextFieldHandle {
  focus(): void;
  blur(): void;
}

interface Options extends FocusWithinOptions {
  readonly isReadonly?: boolean | undefined;
  readonly ref?: Ref<TextFieldHandle> | undefined;
}

/** Tracks the focus of a field, and keeps it when the field becomes read-only or editable again. */
export function useFocusableTextField<Control extends HTMLElement>({ isReadonly = false, ref, ...options }: Options) {
  const { isFocused, focusProps } = useFocusWithin(options);
  const enabledElementRef = useRef<Control>(null);
  const readonlyElementRef = useRef<HTMLElement>(null);
  const previous = useRef({ isReadonly, isFocused });

  useEffect(() => {
    const { current: before } = previous;
    // On the first run both modes are equal, so a new field doesn't take the focus.
    if (before.isReadonly === isReadonly || !before.isFocused) return undefined;
    const timer = setTimeout(() => (isReadonly ? readonlyElementRef : enabledElementRef).current?.focus());
    return () => clearTimeout(timer);
  }, [isReadonly]);
  // Runs after every render and must stay below the effect above, which still needs the preceding
  // render's values.
  useEffect(() => {
    previous.current = { isReadonly, isFocused };
  });

  useImperativeHandle(ref ?? null, () => {
    const getShownElement = () => (isReadonly ? readonlyElementRef : enabledElementRef).current;
    return { focus: () => getShownElement()?.focus(), blur: () => getShownElement()?.blur() };
  }, [isReadonly]);
  return { enabledElementRef, readonlyElementRef, isFocused, focusProps };
}
