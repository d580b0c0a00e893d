import { isPromise } from '../../kernel/isPromise.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';

export interface Checks {
  /** Refuses that there is no value. */
  readonly required: ValidatorLike | undefined;
  readonly synchronous: readonly ValidatorLike[];
  readonly asynchronous: readonly ValidatorLike[];
}

/** What checks say of a value so far. */
export interface StartedChecks {
  readonly errors: readonly unknown[];
  /** Those that still think; each rejects with its error. */
  readonly pending: readonly Promise<unknown>[];
}

/** Runs all checks, also after one has failed, so that the user learns everything at once. */
export function startChecks(value: unknown, { required, synchronous, asynchronous }: Checks): StartedChecks {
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

/** The hints that are there at once. */
export function getHints(validators: readonly ValidatorLike[]): readonly string[] {
  return validators.map((validator) => validator.getHint?.()).filter((hint): hint is string => !!hint);
}

/** The hints that validators have yet to fetch. */
export function getPendingHints(validators: readonly HintSource[]): readonly Promise<unknown>[] {
  return validators.map(({ hint }) => hint).filter(isPromise);
}
