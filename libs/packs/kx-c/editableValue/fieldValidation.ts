import { startValidation } from 'kxs/kxvalidation-checks';
import type { ValidatorLike } from 'kxs/kxvalidator';
import type { AddBusyState } from '../formField/busyState.ts';
import type { ValidState } from '../formField/properties.ts';
import type { Cell } from './cell.ts';
import type { ComponentMessaging } from './componentMessaging.ts';
import { createMessageFromError, type MessageList } from './messages.ts';

/** Becomes stale when a newer run starts. */
interface Run {
  readonly isStale: boolean;
}

/** Identifies the latest of several runs of the same kind. Only the latest may have an effect. */
class StaleIdentity {
  #latest = {};

  /** Starts a run. All earlier ones become stale. */
  setStaleIdentity(): Run {
    this.#latest = {};
    return this.getLatestRun();
  }

  /** Returns a handle that becomes stale when the next run starts, without starting one itself. */
  getLatestRun(): Run {
    const latest = this.#latest;
    const isStale = () => this.#latest !== latest;
    return {
      get isStale() {
        return isStale();
      },
    };
  }
}

/** "STALE": a newer change takes precedence, and this value must not be stored. */
export type ValidationResult = 'VALID' | 'INVALID' | 'STALE';

/** Current settings of the field that affect its validation. */
export interface ValidationRules {
  /** Contains the validator for required fields, or nothing. */
  readonly implicitValidators: readonly ValidatorLike[];
  readonly validators?: readonly ValidatorLike[] | null | undefined;
  readonly addBusyState?: AddBusyState | undefined;
}

interface ValidationOptions {
  /**
   * Keeps the application's messages. If they include an error, the field stays invalid even if its own checks pass.
   */
  readonly doNotClearMessagesCustom?: boolean;
}

/** Validates the values of a field. The results are in the field's messages and in `valid`. */
export class FieldValidation {
  readonly #validations = new StaleIdentity();
  readonly #changes = new StaleIdentity();

  constructor(
    private readonly messaging: ComponentMessaging,
    private readonly validity: Cell<ValidState>,
    private readonly rules: { readonly current: ValidationRules },
  ) {}

  get valid(): ValidState {
    return this.validity.value;
  }

  setValid(valid: ValidState): void {
    this.validity.value = valid;
  }

  /** Checks only whether a required value is missing. Returns the messages without showing them. */
  deferredValidate(value: unknown): MessageList {
    return this.#runChecks(value, []).errors.map(createMessageFromError);
  }

  /**
   * Runs all checks and shows their errors. The errors of asynchronous checks are added later, in the order of the
   * validators.
   */
  async fullValidate(value: unknown, { doNotClearMessagesCustom = false }: ValidationOptions = {}): Promise<boolean> {
    const { messaging } = this;
    const run = this.#validations.setStaleIdentity();
    this.setValid('pending');
    if (doNotClearMessagesCustom) messaging.clearAllComponentMessages();
    else messaging.clearAllMessages();
    const { errors, pending } = this.#runChecks(value, this.rules.current.validators ?? []);
    if (errors.length > 0) this.showErrors(errors.map(createMessageFromError));
    const havePassed = pending.length === 0 || (await this.#awaitChecks(pending, run));
    const isValid = havePassed && errors.length === 0;
    if (isValid && !run.isStale) this.setValid(messaging.hasCustomErrorMessages() ? 'invalidShown' : 'valid');
    return isValid;
  }

  /** Validates a change made by the user. The result is "STALE" if there was a newer change in the meantime. */
  async validateValueOnInternalChange(value: unknown, options?: ValidationOptions): Promise<ValidationResult> {
    const change = this.#changes.setStaleIdentity();
    const end = this.rules.current.addBusyState?.('running validateValueOnInternalChange');
    try {
      const isValid = await this.fullValidate(value, options);
      if (change.isStale) return 'STALE';
      return isValid ? 'VALID' : 'INVALID';
    } finally {
      end?.();
    }
  }

  /**
   * Call this when the application has set a value, which is accepted in any case. Only checks whether a required value
   * is missing, and keeps that message hidden.
   */
  validateValueOnExternalChange(value: unknown): void {
    this.supersede();
    this.messaging.clearAllMessages();
    this.deferMessages(this.deferredValidate(value));
  }

  /** Call this when the application's messages have changed. */
  updateValidity(): void {
    const { messaging } = this;
    if (messaging.hasCustomErrorMessages()) this.setValid('invalidShown');
    else if (this.valid === 'pending') return;
    else if (messaging.hasNoErrorMessages()) this.setValid('valid');
    else if (messaging.hasHiddenMessages()) this.setValid('invalidHidden');
  }

  /** Stores messages without showing them yet. */
  deferMessages(messages: MessageList): void {
    this.messaging.setDeferredComponentMessages(messages);
    this.setValid(messages.length > 0 ? 'invalidHidden' : 'valid');
  }

  /** Marks the field as invalid, and replaces its own messages with these. */
  showErrors(messages: MessageList): void {
    this.messaging.setComponentMessages(messages);
    this.setValid('invalidShown');
  }

  /** Makes running validations stale, because the user or the application has changed the value. */
  supersede(): void {
    this.#validations.setStaleIdentity();
    this.#changes.setStaleIdentity();
  }

  /** Returns a handle that becomes stale when the user or the application changes the value. */
  getLatestChange(): Run {
    return this.#changes.getLatestRun();
  }

  #runChecks(value: unknown, validators: readonly ValidatorLike[]) {
    const [required] = this.rules.current.implicitValidators;
    return startValidation(value, { required, synchronous: validators, asynchronous: [] });
  }

  async #awaitChecks(pending: readonly Promise<unknown>[], run: Run): Promise<boolean> {
    const end = this.rules.current.addBusyState?.('running validation');
    // Handles all rejections from the start, so that browsers don't report any as unhandled.
    const failures = pending.map((check) => check.then(() => undefined, createMessageFromError));
    let havePassed = true;
    try {
      // Shows errors in the order of the validators, even if a later validator finishes first.
      for (const failure of failures) {
        const message = await failure;
        if (!message) continue;
        havePassed = false;
        if (run.isStale) continue;
        this.messaging.addComponentMessage(message);
        this.setValid('invalidShown');
      }
    } finally {
      end?.();
    }
    return havePassed;
  }
}
