/*
 * Defines the single-line text element by connecting its declared properties to a field of
 * `vdom-components`. The shared state comes from `useTextFieldState`, and the component adds what
 * is specific to this element.
 */
import type { ElementOf } from 'kxs/kxelement';
import { InputText as Field } from 'vdom-components/textField';
import { defineFormField, type FormFieldProps } from '../formField/defineFormField.tsx';
import type { FormFieldHandle } from '../formField/handle.ts';
import { inputText } from './properties.ts';
import { toLengthProps, useTextFieldState } from './useTextFieldState.ts';
import './textFields.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-c-input-text': ElementOf<typeof inputText, FormFieldHandle>;
  }
}

/**
 * The length properties are spread last, so they win over equal names in the shared state. Of the
 * `clearIcon` values, only "conditional" has another name in the inner field.
 */
function InputTextField(props: FormFieldProps<typeof inputText>) {
  const { clearIcon, length, start, end, virtualKeyboard } = props;
  return (
    <Field
      {...useTextFieldState(props)}
      {...toLengthProps(length)}
      hasClearIcon={clearIcon === 'conditional' ? 'conditionally' : clearIcon}
      startContent={start}
      endContent={end}
      virtualKeyboard={virtualKeyboard}
    />
  );
}

/** Single-line text field. With a converter, it can also edit other types of values. */
export const InputText = defineFormField(inputText, InputTextField);
