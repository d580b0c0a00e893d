import type { OptionContext } from '../../widget/options/flags.ts';

/** Why a value was checked. Messages remember it. */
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

/** How a value is checked and written. */
export interface ValidationRequest {
  /** In any other than full mode the value is taken as it is, without reading it as a text. */
  readonly validationMode?: ValidationMode;
  readonly validationContext?: ValidationContext;
  /** Also lets messages of the page stand beside the new value. */
  readonly doNotClearMessages?: boolean;
  /** False to check also a text that was checked before. */
  readonly doValueChangeCheck?: boolean;
  /** The options that get the value, in place of `value`. */
  readonly targetOptions?: readonly string[];
  readonly _context?: OptionContext;
}

/** To check once more what the control shows already. The page did not ask for the value that comes of it, but gets it. */
const again = (validationContext: ValidationContext): ValidationRequest => ({
  validationContext,
  doValueChangeCheck: false,
  _context: { writeback: true, doNotClearMessages: true },
});

/** After a change of the control itself, the messages of the page still hold. */
const afterChange = (validationContext: ValidationContext): ValidationRequest => ({
  ...again(validationContext),
  doNotClearMessages: true,
});

export const _VALIDATE_METHOD_OPTIONS = again(VALIDATION_CONTEXT.VALIDATE_METHOD);
export const converterOptionOptions = afterChange(VALIDATION_CONTEXT.CONVERTER_OPTION_CHANGE);
export const disabledOptionOptions = afterChange(VALIDATION_CONTEXT.DISABLED_OPTION_CHANGE);
export const readOnlyOptionOptions = afterChange(VALIDATION_CONTEXT.READONLY_OPTION_CHANGE);
export const refreshOptions = afterChange(VALIDATION_CONTEXT.REFRESH_METHOD);
export const requiredOptionOptions = afterChange(VALIDATION_CONTEXT.REQUIRED_OPTION_CHANGE);
export const validatorsOptionOptions = afterChange(VALIDATION_CONTEXT.VALIDATORS_OPTION_CHANGE);
