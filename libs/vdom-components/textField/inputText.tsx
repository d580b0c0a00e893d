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

/** A field for one line of text. */
export const InputText = ({ virtualKeyboard = 'auto', ...props }: InputTextProps) => (
  <TextInput<HTMLInputElement>
    {...props}
    control={(control) => <input {...control} type="text" inputMode={inputModes[virtualKeyboard]} />}
  />
);
