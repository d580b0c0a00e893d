import type { ValidatorLike } from '../../locale/validation/validator.ts';

/** Treats a value as missing if the field can't show it, so that users don't save a value that they can't see. */
export function requireVisibleValue(required: ValidatorLike, isVisible: (value: unknown) => boolean): ValidatorLike {
  return {
    validate: (value) => required.validate(isVisible(value) ? value : null),
    getHint: () => required.getHint?.(),
  };
}
