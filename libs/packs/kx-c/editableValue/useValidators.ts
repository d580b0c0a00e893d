/*
 * Creates the validation of a field: the check for required fields, and one `FieldValidation` that
 * is kept across renderings. `useEditableValue` calls `useImplicitValidators` first and hands the
 * result to `useValidators` among the other rules.
 */
import { RequiredValidator } from 'kxs/kxvalidator-required';
import { useMemo, useState } from 'preact/hooks';
import { useLatest } from 'vdom-components/hooks';
import type { ValidState } from '../formField/properties.ts';
import type { ComponentMessaging } from './componentMessaging.ts';
import { FieldValidation, type ValidationRules } from './fieldValidation.ts';
import { useCell } from './useCell.ts';
import { useAfterFirstRender } from './useChangeEffect.ts';

interface RequiredOptions {
  readonly required?: boolean | null | undefined;
  readonly labelHint?: string | null | undefined;
  readonly requiredMessageDetail?: string | null | undefined;
}

/** Returns the validator for required fields, or none. It keeps its texts until `required` changes. */
export function useImplicitValidators({ required, labelHint, requiredMessageDetail }: RequiredOptions) {
  // The array stays the same object while `required` does, which matters because
  // `useEditableValue` validates again when it gets another one.
  return useMemo(
    () =>
      required
        ? [new RequiredValidator({ label: labelHint ?? null, messageDetail: requiredMessageDetail ?? null })]
        : [],
    [required],
  );
}

interface ValidatorsOptions extends ValidationRules {
  readonly onValidChanged?: ((valid: ValidState) => void) | undefined;
}

export function useValidators(messaging: ComponentMessaging, options: ValidatorsOptions): FieldValidation {
  const { onValidChanged } = options;
  const validity = useCell<ValidState>('valid', onValidChanged);
  const rules = useLatest<ValidationRules>(options);
  // Created once. Later validators reach it through `rules`, and its validity lives in the cell,
  // which starts as 'valid'.
  const [validation] = useState(() => new FieldValidation(messaging, validity, rules));
  // Lets callers read `valid` from the element right from the start.
  useAfterFirstRender(() => onValidChanged?.('valid'));
  return validation;
}
