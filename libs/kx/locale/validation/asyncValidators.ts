/*
 * Connects validators to the adapter that loads them on demand. Each class only supplies the
 * dynamic import of its module, while the adapter creates the instance, keeps it and forwards the
 * calls. The options are imported as types, which leave no import at run time, so a validator's
 * module isn't loaded from here until it's needed.
 */
import { AsyncValidatorAdapter } from './asyncValidatorAdapter.ts';
import type { DateRestrictionValidatorOptions } from './dateRestrictionValidator.ts';
import type { DateTimeRangeValidatorOptions } from './dateTimeRangeValidator.ts';
import type { LengthValidatorOptions } from './lengthValidator.ts';
import type { NumberRangeValidatorOptions } from './numberRangeValidator.ts';
import type { RegExpValidatorOptions } from './regExpValidator.ts';
import type { RequiredValidatorOptions } from './requiredValidator.ts';

/**
 * The two date validators take ISO texts or a missing value, whereas the others accept a value of
 * unknown type.
 */
type DateValue = string | null | undefined;

export class AsyncRequiredValidator extends AsyncValidatorAdapter<unknown, RequiredValidatorOptions> {
  /**
   * Returns the class, not an instance: the adapter calls it with `new` and its own options. A
   * failed import rejects here, and the adapter then forgets the attempt.
   */
  protected override async _InitLoadingPromise() {
    return (await import('./requiredValidator.ts')).RequiredValidator;
  }
}

export class AsyncRegExpValidator extends AsyncValidatorAdapter<unknown, RegExpValidatorOptions> {
  protected override async _InitLoadingPromise() {
    return (await import('./regExpValidator.ts')).RegExpValidator;
  }
}

export class AsyncLengthValidator extends AsyncValidatorAdapter<unknown, LengthValidatorOptions> {
  protected override async _InitLoadingPromise() {
    return (await import('./lengthValidator.ts')).LengthValidator;
  }
}

export class AsyncNumberRangeValidator extends AsyncValidatorAdapter<unknown, NumberRangeValidatorOptions> {
  protected override async _InitLoadingPromise() {
    return (await import('./numberRangeValidator.ts')).NumberRangeValidator;
  }
}

export class AsyncDateTimeRangeValidator extends AsyncValidatorAdapter<DateValue, DateTimeRangeValidatorOptions> {
  protected override async _InitLoadingPromise() {
    return (await import('./dateTimeRangeValidator.ts')).DateTimeRangeValidator;
  }
}

export class AsyncDateRestrictionValidator extends AsyncValidatorAdapter<DateValue, DateRestrictionValidatorOptions> {
  protected override async _InitLoadingPromise() {
    return (await import('./dateRestrictionValidator.ts')).DateRestrictionValidator;
  }
}
