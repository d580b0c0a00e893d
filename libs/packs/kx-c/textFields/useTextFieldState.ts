/*
 * Gathers the properties that text fields share out of three helper hooks: one supplies the
 * assistance texts, one manages the editable value, one exposes the field to its parent through
 * the ref. The value hook's methods go straight into the handle, so both act on the same value. In
 * the returned object later entries win: value properties override assistance ones of the same
 * name, and the entries written out below override both.
 */
import type { ConverterLike } from 'kxs/kxconverter';
import type { PropsIn } from 'kxs/kxvcomponent';
import type { Ref } from 'preact';
import { useMemo } from 'preact/hooks';
import type { CountBy } from 'vdom-components/utils';
import { useAssistiveText } from '../editableValue/useAssistiveText.ts';
import { useEditableValue } from '../editableValue/useEditableValue.ts';
import type { AddBusyState } from '../formField/busyState.ts';
import { toFieldMessages } from '../formField/fieldMessages.ts';
import { type FormFieldHandle, useFormFieldHandle } from '../formField/handle.ts';
import type { textFieldProperties } from '../formField/properties.ts';

interface Props<Value> extends PropsIn<typeof textFieldProperties> {
  readonly value?: Value | null | undefined;
  readonly onValueChanged?: ((value: Value | null) => void) | undefined;
  readonly converter?: ConverterLike<Value> | null | undefined;
  readonly id?: string | undefined;
  readonly autofocus?: boolean | undefined;
  readonly addBusyState: AddBusyState;
  readonly getElement?: (() => HTMLElement | null) | undefined;
  readonly ref?: Ref<FormFieldHandle> | undefined;
}

/** Manages the value of a field, and returns the properties that all text fields of `vdom-components` share. */
export function useTextFieldState<Value>({ ref, ...props }: Props<Value>) {
  // Leaves out `addBusyState`, because the page shouldn't count as busy while hints are being fetched.
  const { addBusyState: _, ...help } = props;
  const assistance = useAssistiveText(help);
  // Gets addBusyState as well, unlike the assistance hook above, which receives the same
  // properties without it.
  const { value, methods, textFieldProps } = useEditableValue<Value>(props);
  const handle = useFormFieldHandle(ref, methods);
  // The converted messages keep their identity until the value hook returns another messages
  // object, so a re-render alone doesn't hand new ones to the field.
  const messages = useMemo(() => toFieldMessages(textFieldProps.messages), [textFieldProps.messages]);
  // Only null and empty text count as missing. A value of 0 or false counts as present, so a
  // required field holding 0 doesn't show the required hint.
  const hasNoValue = value === null || value === '';
  return {
    ...assistance,
    ...textFieldProps,
    ref: handle,
    messages,
    // The plain id belongs to the element itself.
    id: props.id && `${props.id}-field`,
    autoComplete: props.autocomplete,
    autoFocus: props.autofocus,
    isDisabled: props.disabled,
    isReadonly: props.readonly,
    isRequired: props.required,
    isRequiredShown: props.required === true && hasNoValue,
    label: props.labelHint,
    labelEdge: props.labelEdge,
    labelStartWidth: props.labelStartWidth,
    placeholder: props.placeholder,
    textAlign: props.textAlign,
    userAssistanceDensity: props.userAssistanceDensity,
  };
}

interface LengthOption {
  readonly max?: number | null;
  readonly countBy?: CountBy | null;
}

/**
 * Turns null into undefined for both properties. A max of 0 is kept, because ?? replaces only null
 * and undefined.
 */
export const toLengthProps = (length: LengthOption | null | undefined) => ({
  maxLength: length?.max ?? undefined,
  maxLengthUnit: length?.countBy ?? undefined,
});
