/*
 * Draws the box, label and notes around a read-only value, which comes as `children`. `TextInput`
 * renders it in place of `TextField`, inside the context provider from which the loading state is
 * read.
 */
import type { ComponentChildren } from 'preact';
import { useFormContext, useFormFieldContext } from '../hooks/formContext.ts';
import type { FocusWithinProps } from '../hooks/useFocusWithin.ts';
import { classNames } from '../utils/classNames.ts';
import { LabelValueLayout } from '../visuals/labelValueLayout.tsx';
import type { FieldLabelProps } from './textField.tsx';
import type { FieldVariant } from './useTextField.ts';
import '../fieldFrame/index.ts';
import './textField.css';

interface Props extends FieldLabelProps, FocusWithinProps {
  readonly id?: string | undefined;
  readonly variant?: FieldVariant | undefined;
  /** Shows the value. */
  readonly children?: ComponentChildren;
}

/** Frame of a read-only field. */
export function ReadonlyTextField(props: Props) {
  // What remains in `attributes`, such as the id and the focus handlers, goes to the outer
  // element.
  const { label, labelEdge, labelStartWidth, inlineUserAssistance, variant, children, ...attributes } = props;
  const { isFormLayout, isReadonly } = useFormContext();
  const { isLoading } = useFormFieldContext();
  // The form class marks a read-only field in a form that is otherwise editable. In a form that is
  // read-only as a whole, it's left out.
  const classes = [
    'kx-text-field-container kx-text-field-container-readonly',
    isFormLayout && !isReadonly && 'kx-text-field-readonly-in-form',
    isLoading && 'kx-text-field-loading',
    variant?.startsWith('textarea') && 'kx-text-field-textarea',
  ];
  // `TextInput` passes false for a label that isn't drawn, so the edge alone doesn't decide.
  // Without the outer layout, a label goes into the box, before the value.
  const isOutside = Boolean(label) && (labelEdge === 'start' || labelEdge === 'top');
  const container = (
    <div class={classNames(classes)}>
      <div class="kx-text-field-middle">
        {!isOutside && label}
        {children}
      </div>
    </div>
  );
  return (
    <div {...attributes} class="kx-text-field">
      {isOutside ? (
        <LabelValueLayout label={label} labelEdge={labelEdge} labelStartWidth={labelStartWidth}>
          {container}
          {inlineUserAssistance}
        </LabelValueLayout>
      ) : (
        <>
          {container}
          {inlineUserAssistance}
        </>
      )}
    </div>
  );
}
