import { isPromise } from '../../kernel/isPromise.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';

export interface Checks {
  /** Rejects a missing value. */
  readonly required: ValidatorLike | undefined;
  readonly synchronous: readonly ValidatorLike[];
  readonly asynchronous: readonly ValidatorLike[];
}

/** The results of all validators so far. */
export interface StartedValidation {
  readonly errors: readonly unknown[];
  /** Results of the validators that are still running. Each promise rejects with the validator's error. */
  readonly pending: readonly Promise<unknown>[];
}

/** Runs all validators, even if one fails, so that the user sees all errors at once. */
export function startValidation(value: unknown, { required, synchronous, asynchronous }: Checks): StartedValidation {
  const errors: unknown[] = [];
  const pending: Promise<unknown>[] = [];
  const check = (validator: ValidatorLike) => {
    try {
      const result = validator.validate(value);
      if (isPromise(result)) pending.push(result);
    } catch (error) {
      errors.push(error);
    }
  };
  if (required) check(required);
  for (const validator of asynchronous) pending.push(new Promise((resolve) => resolve(validator.validate(value))));
  for (const validator of synchronous) check(validator);
  return { errors, pending };
}

type HintSource = ValidatorLike & { readonly hint?: unknown };

/** Returns the hints that are available immediately. */
export function getHints(validators: readonly ValidatorLike[]): readonly string[] {
  return validators.map((validator) => validator.getHint?.()).filter((hint): hint is string => !!hint);
}

/** Returns promises of the hints that validators still have to fetch. */
export function getPendingHints(validators: readonly HintSource[]): readonly Promise<unknown>[] {
  return validators.map(({ hint }) => hint).filter(isPromise);
}
