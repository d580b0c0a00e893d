/*
 * Builds the hints and errors of validators that have a lower and an upper limit. The caller
 * passes limits that are already formatted, plus a group that selects the framework's texts. A
 * text of the application takes precedence over the framework's one for the same case.
 */
import { isolateText } from '../../kernel/l10n/isolateText.ts';
import { ValidatorError } from '../errors.ts';
import { messageText } from './messageText.ts';

type LimitSide = 'min' | 'max';

/** Texts of the application. They can contain "{min}", "{max}" and, in messages, "{value}". */
export interface LimitTexts<Underflow extends string = 'rangeUnderflow', Overflow extends string = 'rangeOverflow'> {
  readonly hint?: { readonly [when in LimitSide | 'inRange']?: string | null } | null;
  readonly messageSummary?: { readonly [when in Underflow | Overflow]?: string | null } | null;
  readonly messageDetail?: { readonly [when in Underflow | Overflow]?: string | null } | null;
}

/** Both limits, formatted for the user. */
type Limits = Readonly<Partial<Record<LimitSide, string | undefined>>>;

/**
 * Undefined and empty values stay as they are, and only real texts are isolated.
 */
const isolateAll = (parameters: Readonly<Record<string, string | undefined>>) =>
  Object.fromEntries(Object.entries(parameters).map(([name, value]) => [name, value && isolateText(value)]));

/** `group` is the key of the framework's own texts, below "kx-validator". */
export function limitHint(group: string, texts: LimitTexts<string, string>, { min, max }: Limits): string | null {
  // Names the limit that exists, or "inRange" for both. Without any limit this yields "max", but
  // the next line then returns null before the key is used.
  const hintKey = min === undefined ? 'max' : max === undefined ? 'min' : 'inRange';
  if (min === undefined && max === undefined) return null;
  return messageText(texts.hint?.[hintKey], `kx-validator.${group}.hint.${hintKey}`, isolateAll({ min, max }));
}

/**
 * Returns the error and leaves throwing to the caller. For the group "length" and the violation
 * "tooShort", the summary falls back to the key "kx-validator.length.messageSummary.tooShort".
 */
export function limitError<Violation extends string>(
  group: string,
  texts: LimitTexts<Violation, Violation>,
  violation: Violation,
  limits: Limits & { readonly value: string },
): ValidatorError {
  const parameters = isolateAll(limits);
  return new ValidatorError(
    messageText(texts.messageSummary?.[violation], `kx-validator.${group}.messageSummary.${violation}`, parameters),
    messageText(texts.messageDetail?.[violation], `kx-validator.${group}.messageDetail.${violation}`, parameters),
  );
}
