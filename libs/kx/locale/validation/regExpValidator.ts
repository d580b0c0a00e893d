import { Translations } from '../../kernel/l10n/translations.ts';
import { ValidatorError } from '../errors.ts';
import { messageText } from './messageText.ts';
import { Validator } from './validator.ts';

export interface RegExpValidatorOptions {
  /** A regular expression for the whole value, without slashes and flags. */
  readonly pattern?: string | null;
  /** Messages can contain it as "{label}", in addition to "{pattern}" and "{value}". */
  readonly label?: string | null;
  readonly messageSummary?: string | null;
  readonly messageDetail?: string | null;
  /** Can contain "{pattern}". */
  readonly hint?: string | null;
}

/** Rejects texts that don't match as a whole. A missing text is valid: use `RequiredValidator` to reject it. */
export class RegExpValidator extends Validator {
  readonly #options: RegExpValidatorOptions;

  constructor(options: RegExpValidatorOptions = {}) {
    super();
    this.#options = options;
  }

  override validate(value: unknown): void {
    const text = String(value ?? '');
    if (text === '') return;
    const { pattern, label, messageSummary, messageDetail } = this.#options;
    if (new RegExp(`^(${pattern ?? ''})$`).test(text)) return;
    const parameters = { label: label ?? '', pattern: pattern ?? '', value: text };
    throw new ValidatorError(
      messageText(messageSummary, this._getSummaryKey(), parameters),
      messageText(messageDetail, this._getDetailKey(), parameters),
    );
  }

  override getHint(): string | null {
    const { hint, pattern } = this.#options;
    return hint ? Translations.applyParameters(hint, { pattern: pattern ?? '' }) : null;
  }

  protected _getSummaryKey(): string {
    return 'kx-validator.regExp.summary';
  }

  protected _getDetailKey(): string {
    return 'kx-validator.regExp.detail';
  }
}
