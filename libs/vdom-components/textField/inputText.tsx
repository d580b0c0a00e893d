/*
 * Builds a single-line field by handing `TextInput` a function that renders an `input` with the
 * keyboard settings for the expected kind of text.
 */
import type { ComponentChildren } from 'preact';
import { type LengthProps, TextInput, type TextInputProps } from './textInput.tsx';
import type { ClearIconDisplay } from './useClearIcon.ts';
import { inputModes, type VirtualKeyboard } from './virtualKeyboard.ts';

export interface InputTextProps extends TextInputProps, LengthProps {
  readonly hasClearIcon?: ClearIconDisplay | undefined;
  readonly startContent?: ComponentChildren;
  readonly endContent?: ComponentChildren;
  readonly virtualKeyboard?: VirtualKeyboard | undefined;
}

/** Single-line text field. */
export function InputText({ virtualKeyboard = 'auto', ...props }: InputTextProps) {
  const isAddress = virtualKeyboard === 'email' || virtualKeyboard === 'url';
  // Keeps phones from capitalizing the first letter of an address. For the other keyboards,
  // spreading false adds no attribute.
  const keyboard = { inputMode: inputModes[virtualKeyboard], ...(isAddress && ({ autocapitalize: 'off' } as const)) };
  return (
    <TextInput<HTMLInputElement> {...props} control={(control) => <input {...control} {...keyboard} type="text" />} />
  );
}
