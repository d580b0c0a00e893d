import { Translations } from '../../kernel/l10n/translations.ts';
import { ValidatorError } from '../errors.ts';
import { messageText } from './messageText.ts';
import { Validator } from './validator.ts';

export interface RequiredValidatorOptions {
  /** Messages can contain it as "{label}". */
  readonly label?: string | null;
  readonly messageSummary?: string | null;
  readonly messageDetail?: string | null;
  /** Older name of `messageDetail`. */
  readonly message?: string | null;
  /** A text, or the key of a translation. */
  readonly hint?: string | null;
}

const isEmptyList = (value: unknown) =>
  Array.isArray(value) ? value.length === 0 : (value instanceof Set || value instanceof Map) && value.size === 0;

/** Rejects missing values: no value, an empty text, or an empty list or set. */
export class RequiredValidator extends Validator {
  readonly #options: RequiredValidatorOptions;

  constructor(options: RequiredValidatorOptions = {}) {
    super();
    this.#options = options;
  }

  override validate(value: unknown): void {
    if ((value ?? '') !== '' && !isEmptyList(value)) return;
    const { label, messageSummary, messageDetail, message } = this.#options;
    const parameters = { label: label ?? '' };
    throw new ValidatorError(
      messageText(messageSummary, this._getSummaryKey(), parameters),
      messageText(messageDetail || message, this._getDetailKey(), parameters),
    );
  }

  override getHint(): string {
    const { hint } = this.#options;
    return hint ? Translations.getTranslatedString(hint) : '';
  }

  protected _getSummaryKey(): string {
    return 'kx-validator.required.summary';
  }

  protected _getDetailKey(): string {
    return 'kx-validator.required.detail';
  }
}
