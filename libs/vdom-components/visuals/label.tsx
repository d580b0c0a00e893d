import type { ComponentProps } from 'preact';
import { type FormFieldState, useFormContext, useFormFieldContext } from '../hooks/formContext.ts';
import { classNames } from '../utils/classNames.ts';
import './label.css';

export type LabelVariant = 'inside' | 'insideError' | 'insideWarning' | 'start' | 'top';

interface Props extends Omit<ComponentProps<'label'>, 'class' | 'for'> {
  readonly forId?: string | undefined;
  readonly variant?: LabelVariant | undefined;
  /** Overrides the state that the label gets from its field. */
  readonly field?: FormFieldState | undefined;
}

/** Label of a field: inside it, where it makes room for the value, or beside or above it. */
export function Label({ forId, variant = 'inside', field, ...attributes }: Props) {
  const { isFormLayout, isReadonly, labelWrapping } = useFormContext();
  const state = { ...useFormFieldContext(), ...field };
  const isInEnabledForm = isFormLayout && !isReadonly;
  const classes =
    variant === 'start' || variant === 'top'
      ? [`kx-label-${variant}`, labelWrapping === 'truncate' && 'kx-label-nowrap']
      : ['kx-label-inside', ...insideClasses(variant, state, isInEnabledForm)];
  // biome-ignore lint/a11y/noLabelWithoutControl: its caller gives it the field and the text
  return <label {...attributes} class={classNames(['kx-label', ...classes])} for={forId} />;
}

function insideClasses(variant: LabelVariant, state: FormFieldState, isInEnabledForm: boolean) {
  const { hasValue, isDisabled, isFocused, isReadonly } = state;
  if (isReadonly) return [isInEnabledForm ? 'kx-label-readonly-in-form' : 'kx-label-readonly'];
  return [
    'kx-label-editable',
    (hasValue || isFocused) && 'kx-label-has-value',
    isFocused && 'kx-label-focused',
    isDisabled && 'kx-label-disabled',
    !isDisabled && variant === 'insideError' && 'kx-label-error',
    !isDisabled && variant === 'insideWarning' && 'kx-label-warning',
  ];
}
