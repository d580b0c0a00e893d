/*
 * Defines the password element by connecting its declared properties to a field of
 * `vdom-components`. `useTextFieldState` supplies the field's state, and only a `maskIcon` of
 * "hidden" removes the button that reveals the password.
 */
import type { ElementOf } from 'kxs/kxelement';
import { InputPassword as Field } from 'vdom-components/textField';
import { defineFormField, type FormFieldProps } from '../formField/defineFormField.tsx';
import type { FormFieldHandle } from '../formField/handle.ts';
import { inputPassword } from './properties.ts';
import { useTextFieldState } from './useTextFieldState.ts';
import './textFields.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-c-input-password': ElementOf<typeof inputPassword, FormFieldHandle>;
  }
}

const InputPasswordField = (props: FormFieldProps<typeof inputPassword>) => (
  <Field {...useTextFieldState(props)} hasRevealToggle={props.maskIcon === 'hidden' ? 'never' : 'always'} />
);

export const InputPassword = defineFormField(inputPassword, InputPasswordField);
