import type { ValidatorLike } from 'kxs/kxvalidator';
import { startChecks } from 'kxs/kxvaluemodel';
import type { AddBusyState } from '../formField/busyState.ts';
import type { ValidState } from '../formField/properties.ts';
import type { Cell } from './cell.ts';
import type { ComponentMessaging } from './componentMessaging.ts';
import { createMessageFromError, type MessageList } from './messages.ts';

/** Tells whether something newer has begun. */
interface Run {
  readonly isStale: boolean;
}

/** Knows the latest of several runs of the same kind, which decides alone. */
class StaleIdentity {
  #latest = {};

  /** Begins a run. All earlier ones are stale from now on. */
  setStaleIdentity(): Run {
    this.#latest = {};
    return this.follow();
  }

  /** For what is no run of this kind, but has to give way to the next one. */
  follow(): Run {
    const latest = this.#latest;
    const isStale = () => this.#latest !== latest;
    return {
      get isStale() {
        return isStale();
      },
    };
  }
}

/** "STALE": something newer decides, and the value must not be stored. */
export type ValidationResult = 'VALID' | 'INVALID' | 'STALE';

/** What the field says of its validation at the moment. */
export interface ValidationRules {
  /** Empty, or the check for a missing value. */
  readonly implicitValidators: readonly ValidatorLike[];
  readonly validators?: readonly ValidatorLike[] | null | undefined;
  readonly addBusyState?: AddBusyState | undefined;
}

interface ValidationOptions {
  /** Keeps the messages of the page. An error among them leaves the field invalid, whatever its own checks say. */
  readonly doNotClearMessagesCustom?: boolean;
}

/** Validates the values of a field, and says how that went: in its messages, and in `valid`. */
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

  /** What is missing. Nothing is shown. */
  deferredValidate(value: unknown): MessageList {
    return this.#start(value, []).errors.map(createMessageFromError);
  }

  /** Runs all checks and shows what they refuse. A check that takes its time shows it as soon as it is known. */
  async fullValidate(value: unknown, { doNotClearMessagesCustom = false }: ValidationOptions = {}): Promise<boolean> {
    const { messaging } = this;
    const run = this.#validations.setStaleIdentity();
    this.setValid('pending');
    if (doNotClearMessagesCustom) messaging.clearAllComponentMessages();
    else messaging.clearAllMessages();
    const { errors, pending } = this.#start(value, this.rules.current.validators ?? []);
    if (errors.length > 0) this.refuse(errors.map(createMessageFromError));
    const havePassed = pending.length === 0 || (await this.#follow(pending, run));
    const isValid = havePassed && errors.length === 0;
    if (isValid && !run.isStale) this.setValid(messaging.hasCustomErrorMessages() ? 'invalidShown' : 'valid');
    return isValid;
  }

  /** For what the user changed. A newer change makes this one stale. */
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

  /** For what the page set, which is taken in any case. Only that something is missing is noted, and not yet shown. */
  validateValueOnExternalChange(value: unknown): void {
    this.supersede();
    this.messaging.clearAllMessages();
    this.holdBack(this.deferredValidate(value));
  }

  /** The messages of the page are others now. */
  followCustomMessages(): void {
    const { messaging } = this;
    if (messaging.hasCustomErrorMessages()) this.setValid('invalidShown');
    else if (this.valid === 'pending') return;
    else if (messaging.hasNoErrorMessages()) this.setValid('valid');
    else if (messaging.hasHiddenMessages()) this.setValid('invalidHidden');
  }

  /** Keeps messages until the user wants to know them. */
  holdBack(messages: MessageList): void {
    this.messaging.setDeferredComponentMessages(messages);
    this.setValid(messages.length > 0 ? 'invalidHidden' : 'valid');
  }

  /** Shows messages in place of those that the field made before. */
  refuse(messages: MessageList): void {
    this.messaging.setComponentMessages(messages);
    this.setValid('invalidShown');
  }

  /** Makes stale whatever is still being validated: the user or the page has gone on. */
  supersede(): void {
    this.#validations.setStaleIdentity();
    this.#changes.setStaleIdentity();
  }

  /** Lets the caller see whether the value was changed since, by the user or the page. */
  followChanges(): Run {
    return this.#changes.follow();
  }

  #start(value: unknown, validators: readonly ValidatorLike[]) {
    const [required] = this.rules.current.implicitValidators;
    return startChecks(value, { required, synchronous: validators, asynchronous: [] });
  }

  async #follow(pending: readonly Promise<unknown>[], run: Run): Promise<boolean> {
    const end = this.rules.current.addBusyState?.('running validation');
    // Heard from the beginning, so that none counts as a failure that nobody handles.
    const failures = pending.map((check) => check.then(() => undefined, createMessageFromError));
    let havePassed = true;
    try {
      // In the order of the validators, whichever answers first.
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
