import type { OptionContext } from '../../widget/options/flags.ts';

/** Reason for a validation. Messages store it. */
export const VALIDATION_CONTEXT = {
  COMPONENT_CREATE: 1,
  CONVERTER_OPTION_CHANGE: 2,
  DISABLED_OPTION_CHANGE: 3,
  READONLY_OPTION_CHANGE: 4,
  REFRESH_METHOD: 5,
  REQUIRED_OPTION_CHANGE: 6,
  RESET_METHOD: 7,
  USER_ACTION: 8,
  VALIDATE_METHOD: 9,
  VALIDATORS_OPTION_CHANGE: 10,
  VALUE_OPTION_CHANGE: 11,
} as const;

export type ValidationContext = (typeof VALIDATION_CONTEXT)[keyof typeof VALIDATION_CONTEXT];

export const VALIDATION_MODE = { FULL: 1, VALIDATORS_ONLY: 2, REQUIRED_VALIDATOR_ONLY: 3 } as const;

export type ValidationMode = (typeof VALIDATION_MODE)[keyof typeof VALIDATION_MODE];

/** How to validate and write a value. */
export interface ValidationRequest {
  /** In all modes except "full", the value is used as it is, without parsing. */
  readonly validationMode?: ValidationMode;
  readonly validationContext?: ValidationContext;
  /** Keeps all messages. Errors set by the application then don't block the value. */
  readonly doNotClearMessages?: boolean;
  /** False to validate a text even if it hasn't changed since the last validation. */
  readonly doValueChangeCheck?: boolean;
  /** Options to write the value to, instead of `value`. */
  readonly targetOptions?: readonly string[];
  readonly _context?: OptionContext;
}

/** Validates the displayed value again. The result is written back to the application's bindings. */
const validateAgain = (validationContext: ValidationContext): ValidationRequest => ({
  validationContext,
  doValueChangeCheck: false,
  _context: { writeback: true, doNotClearMessages: true },
});

/** Keeps the application's messages, which still apply because the value hasn't changed. */
const validateAfterChange = (validationContext: ValidationContext): ValidationRequest => ({
  ...validateAgain(validationContext),
  doNotClearMessages: true,
});

export const _VALIDATE_METHOD_OPTIONS = validateAgain(VALIDATION_CONTEXT.VALIDATE_METHOD);
export const converterOptionOptions = validateAfterChange(VALIDATION_CONTEXT.CONVERTER_OPTION_CHANGE);
export const disabledOptionOptions = validateAfterChange(VALIDATION_CONTEXT.DISABLED_OPTION_CHANGE);
export const readOnlyOptionOptions = validateAfterChange(VALIDATION_CONTEXT.READONLY_OPTION_CHANGE);
export const refreshOptions = validateAfterChange(VALIDATION_CONTEXT.REFRESH_METHOD);
export const requiredOptionOptions = validateAfterChange(VALIDATION_CONTEXT.REQUIRED_OPTION_CHANGE);
export const validatorsOptionOptions = validateAfterChange(VALIDATION_CONTEXT.VALIDATORS_OPTION_CHANGE);
