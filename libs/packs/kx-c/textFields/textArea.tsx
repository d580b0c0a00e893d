/*
 * Defines the multi-line text element, which is drawn by one of two inner fields: one with a fixed
 * number of rows, or one that grows with its text.
 */
import type { ElementOf } from 'kxs/kxelement';
import { TextAreaAutosize, TextArea as TextAreaOfRows } from 'vdom-components/textField';
import { defineFormField, type FormFieldProps } from '../formField/defineFormField.tsx';
import type { FormFieldHandle } from '../formField/handle.ts';
import { textArea } from './properties.ts';
import { toLengthProps, useTextFieldState } from './useTextFieldState.ts';
import './textFields.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-c-text-area': ElementOf<typeof textArea, FormFieldHandle>;
  }
}

type Props = FormFieldProps<typeof textArea>;

const getCommonProps = ({ length, resizeBehavior: resize }: Props) => ({ ...toLengthProps(length), resize });

const Fixed = (props: Props) => (
  <TextAreaOfRows {...useTextFieldState(props)} {...getCommonProps(props)} rows={props.rows} />
);

/**
 * A `maxRows` of -1 becomes undefined, which stands for no limit.
 */
const Growing = (props: Props) => (
  <TextAreaAutosize
    {...useTextFieldState(props)}
    {...getCommonProps(props)}
    minRows={props.rows}
    maxRows={props.maxRows === -1 ? undefined : props.maxRows}
  />
);

/**
 * Both 0 and an unset `maxRows` select the fixed field, while -1 is truthy and selects the growing
 * one.
 */
export const TextArea = defineFormField(textArea, (props) =>
  props.maxRows ? <Growing {...props} /> : <Fixed {...props} />,
);
